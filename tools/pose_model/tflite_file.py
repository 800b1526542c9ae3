"""Reads and writes .tflite files (flat buffers): as much of the format as joining two models needs."""
import struct

import flatbuffers
import numpy as np
from flatbuffers import number_types
from flatbuffers.table import Table

FLOAT32, FLOAT16, INT32, UINT8, INT64, BOOL = 0, 1, 2, 3, 4, 6
NUMPY_TYPES = {FLOAT32: np.float32, FLOAT16: np.float16, INT32: np.int32, UINT8: np.uint8, INT64: np.int64, BOOL: np.bool_}

# Operator: its code in the file, the kind of its options and their fields in slot order (b: one byte, i: four).
OPERATORS = {
    'ADD': (0, 11, 'b'), 'AVERAGE_POOL_2D': (1, 5, 'biiiib'), 'CONCATENATION': (2, 10, 'ib'), 'CONV_2D': (3, 1, 'biibii'),
    'DEPTHWISE_CONV_2D': (4, 2, 'biiibii'), 'DEPTH_TO_SPACE': (5, 94, 'i'), 'DEQUANTIZE': (6, 38, ''), 'FLOOR': (8, 0, ''),
    'LOGISTIC': (14, 0, ''), 'MAX_POOL_2D': (17, 5, 'biiiib'), 'MUL': (18, 21, 'b'), 'RESHAPE': (22, 17, ''),
    'RESIZE_BILINEAR': (23, 15, 'iibb'), 'RNN': (24, 7, 'bb'), 'PAD': (34, 22, ''), 'GATHER': (36, 23, 'ii'),
    'SUB': (41, 28, 'b'), 'DIV': (42, 29, 'b'), 'EXP': (47, 0, ''), 'CAST': (53, 37, 'bb'), 'MAXIMUM': (55, 0, ''),
    'ARG_MAX': (56, 40, 'b'), 'MINIMUM': (57, 0, ''), 'GREATER': (61, 0, ''), 'SLICE': (65, 0, ''), 'SUM': (74, 27, 'b'),
    'SQRT': (75, 0, ''), 'ABS': (101, 0, ''), 'IF': (118, 92, 'ii'), 'DENSIFY': (124, 0, '')}
OPERATOR_NAMES = {code: name for name, (code, _, _) in OPERATORS.items()}
# Options that are 1 when the file does not mention them: how far the weights of a convolution are spread.
ONE_BY_DEFAULT = {('CONV_2D', 4), ('CONV_2D', 5), ('DEPTHWISE_CONV_2D', 5), ('DEPTHWISE_CONV_2D', 6)}


class Tensor:
    def __init__(self, shape, type=FLOAT32, name='', data=None, variable=False):
        self.shape, self.type, self.name, self.data, self.variable = list(shape), type, name, data, variable


class Operator:
    def __init__(self, name, inputs, outputs, options=(), version=1):
        self.name, self.inputs, self.outputs = name, list(inputs), list(outputs)
        self.options, self.version = list(options), version


class Graph:
    def __init__(self, name='main'):
        self.name, self.tensors, self.inputs, self.outputs, self.operators = name, [], [], [], []

    def remove_unused(self):
        """Operators without a use would crash the CPU library; tensors that nobody names only cost space."""
        needed, used = set(self.outputs), []
        for operator in reversed(self.operators):
            if needed & set(operator.outputs):
                needed |= set(operator.inputs)
                used.append(operator)
        self.operators = used[::-1]
        named = {i for o in self.operators for i in o.inputs + o.outputs} | set(self.inputs) | set(self.outputs)
        kept = sorted(named - {-1})
        place = {old: new for new, old in enumerate(kept)} | {-1: -1}
        self.tensors = [self.tensors[i] for i in kept]
        for o in self.operators:
            o.inputs, o.outputs = [place[i] for i in o.inputs], [place[i] for i in o.outputs]
        self.inputs, self.outputs = [place[i] for i in self.inputs], [place[i] for i in self.outputs]


class Record:
    """One table of the file; its fields are numbered slots that may be absent."""
    FLAGS = {'b': number_types.Int8Flags, 'B': number_types.Uint8Flags, 'i': number_types.Int32Flags}

    def __init__(self, data, position):
        self.table = Table(data, position)

    def at(self, slot):
        return self.table.Offset(4 + 2 * slot)

    def number(self, slot, kind, otherwise=0):
        offset = self.at(slot)
        return self.table.Get(self.FLAGS[kind], offset + self.table.Pos) if offset else otherwise

    def text(self, slot):
        offset = self.at(slot)
        return self.table.String(offset + self.table.Pos).decode() if offset else ''

    def vector(self, slot, type=np.int32):
        offset = self.at(slot)
        if not offset:
            return np.zeros(0, type)
        return np.frombuffer(self.table.Bytes, type, self.table.VectorLen(offset), self.table.Vector(offset))

    def record(self, slot):
        return Record(self.table.Bytes, self.table.Indirect(self.at(slot) + self.table.Pos))

    def records(self, slot):
        offset = self.at(slot)
        if not offset:
            return []
        first = self.table.Vector(offset)
        return [Record(self.table.Bytes, self.table.Indirect(first + 4 * i)) for i in range(self.table.VectorLen(offset))]


def expand_sparse(sparsity, shape, values):
    """The full array of a constant that is stored as its non-zero blocks, level by level."""
    order, blocks = sparsity.vector(0).tolist(), sparsity.vector(1).tolist()

    def positions(level, type_slot, vector_slot):
        kind = level.number(type_slot, 'B')
        return level.record(vector_slot).vector(0, (None, np.int32, np.uint16, np.uint8)[kind]).astype(int) if kind else None

    levels = [(d.number(0, 'b'), d.number(1, 'i'), positions(d, 2, 3), positions(d, 4, 5)) for d in sparsity.records(2)]
    places = [()]
    for is_sparse, size, segments, indices in levels:
        if is_sparse:
            places = [p + (int(i),) for n, p in enumerate(places) for i in indices[segments[n]:segments[n + 1]]]
        else:
            places = [p + (i,) for p in places for i in range(size)]
    places, rank = np.array(places).reshape(-1, len(order)), len(shape)
    block_of = {blocks[d - rank]: level for level, d in enumerate(order) if d >= rank}
    full = np.zeros(shape, values.dtype)
    full[tuple(places[:, order.index(d)] if d not in block_of else
               places[:, order.index(d)] * levels[block_of[d]][1] + places[:, block_of[d]]
               for d in range(rank))] = values[:len(places)]
    return full


def read_model(path):
    """The model's main graph. Sparse constants come expanded."""
    data = bytearray(open(path, 'rb').read())
    model = Record(data, struct.unpack_from('<I', data)[0])
    codes = [(max(c.number(3, 'i'), c.number(0, 'b')), c.number(2, 'i', 1)) for c in model.records(1)]
    buffers = [b.vector(0, np.uint8).tobytes() for b in model.records(4)]
    source = model.records(2)[0]
    graph = Graph(source.text(4))
    graph.inputs, graph.outputs = source.vector(1).tolist(), source.vector(2).tolist()
    for t in source.records(0):
        tensor = Tensor(t.vector(0).tolist(), t.number(1, 'b'), t.text(3), variable=bool(t.number(5, 'b')))
        content = buffers[t.number(2, 'i')]
        if content:
            values = np.frombuffer(content, NUMPY_TYPES[tensor.type])
            tensor.data = expand_sparse(t.record(6), tensor.shape, values) if t.at(6) else values.reshape(tensor.shape)
        graph.tensors.append(tensor)
    for o in source.records(3):
        code, version = codes[o.number(0, 'i')]
        name = OPERATOR_NAMES[code]
        _, kind, fields = OPERATORS[name]
        options = []
        if fields and o.at(4):
            assert o.number(3, 'B') == kind, name
            values = o.record(4)
            options = [values.number(i, f, int((name, i) in ONE_BY_DEFAULT)) for i, f in enumerate(fields)]
        graph.operators.append(Operator(name, o.vector(1).tolist(), o.vector(2).tolist(), options, version))
    return graph


def write_model(path, graphs):
    """The first graph is the model; the others are branches of its IF operators, named by their number."""
    builder = flatbuffers.Builder(1 << 20)
    buffers, codes = {b'': 0}, {}

    def buffer_of(tensor):
        if tensor.data is None:
            return 0
        return buffers.setdefault(np.ascontiguousarray(tensor.data, NUMPY_TYPES[tensor.type]).tobytes(), len(buffers))

    def integers(values):
        if len(values):
            return builder.CreateNumpyVector(np.asarray(values, np.int32))
        builder.StartVector(4, 0, 4)
        return builder.EndVector()

    def offsets(values):
        builder.StartVector(4, len(values), 4)
        for value in reversed(values):
            builder.PrependUOffsetTRelative(value)
        return builder.EndVector()

    def put_tensor(tensor):
        buffer, name, shape = buffer_of(tensor), builder.CreateString(tensor.name), integers(tensor.shape)
        builder.StartObject(8)
        builder.PrependUOffsetTRelativeSlot(0, shape, 0)
        builder.PrependInt8Slot(1, tensor.type, 0)
        builder.PrependUint32Slot(2, buffer, 0)
        builder.PrependUOffsetTRelativeSlot(3, name, 0)
        builder.PrependBoolSlot(5, tensor.variable, False)
        return builder.EndObject()

    def put_operator(operator):
        _, kind, fields = OPERATORS[operator.name]
        code = codes.setdefault((operator.name, operator.version), len(codes))
        if kind:
            builder.StartObject(len(fields))
            for i, (field, value) in enumerate(zip(fields, operator.options)):
                put = builder.PrependInt8Slot if field == 'b' else builder.PrependInt32Slot
                put(i, value, int((operator.name, i) in ONE_BY_DEFAULT))
            options = builder.EndObject()
        inputs, outputs = integers(operator.inputs), integers(operator.outputs)
        builder.StartObject(9)
        builder.PrependUint32Slot(0, code, 0)
        builder.PrependUOffsetTRelativeSlot(1, inputs, 0)
        builder.PrependUOffsetTRelativeSlot(2, outputs, 0)
        if kind:
            builder.PrependUint8Slot(3, kind, 0)
            builder.PrependUOffsetTRelativeSlot(4, options, 0)
        return builder.EndObject()

    def put_graph(graph):
        tensors = [put_tensor(t) for t in graph.tensors]
        operators = [put_operator(o) for o in graph.operators]
        parts = (offsets(tensors), integers(graph.inputs), integers(graph.outputs), offsets(operators),
                 builder.CreateString(graph.name))
        builder.StartObject(5)
        for slot, part in enumerate(parts):
            builder.PrependUOffsetTRelativeSlot(slot, part, 0)
        return builder.EndObject()

    def put_buffer(content):
        if content:
            builder.StartVector(1, len(content), 16)
            builder.head -= len(content)
            builder.Bytes[builder.head:builder.head + len(content)] = content
            vector = builder.EndVector()
        builder.StartObject(1)
        if content:
            builder.PrependUOffsetTRelativeSlot(0, vector, 0)
        return builder.EndObject()

    def put_code(name, version):
        code = OPERATORS[name][0]
        builder.StartObject(4)
        builder.PrependInt8Slot(0, min(code, 127), 0)
        builder.PrependInt32Slot(2, version, 1)
        builder.PrependInt32Slot(3, code, 0)
        return builder.EndObject()

    graph_parts = [put_graph(g) for g in graphs]
    buffer_parts = [put_buffer(b) for b in buffers]
    code_parts = [put_code(*c) for c in codes]
    parts = ((1, offsets(code_parts)), (2, offsets(graph_parts)), (3, builder.CreateString('')), (4, offsets(buffer_parts)))
    builder.StartObject(8)
    builder.PrependUint32Slot(0, 3, 0)  # version of the format
    for slot, part in parts:
        builder.PrependUOffsetTRelativeSlot(slot, part, 0)
    builder.Finish(builder.EndObject(), file_identifier=b'TFL3')
    with open(path, 'wb') as file:
        file.write(builder.Output())
