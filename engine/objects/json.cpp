/*
 * Turns JSON text into engine values and back, for types described by a Kind or a FieldList. On
 * the way in, nlohmann's parser sends events to TreeBuilder, and the finished Value tree goes to
 * JsonReader, a Reader that throws at the first error reported to it. On the way out, Writer needs
 * no tree: it walks the value by its Kind, calling Write again for nested kinds, and appends to
 * one string.
 */
#include "engine/objects/json.h"

#include <charconv>
#include <cmath>
#include <nlohmann/json.hpp>

#include "engine/objects/reader.h"

namespace engine {
namespace {

using Json = nlohmann::json;

// ---- reading

// Takes what the JSON library reads and builds the same tree as designer files have.
class TreeBuilder : public nlohmann::json_sax<Json> {
public:
    Value root;

    bool null() override { return Add(Value::Null, {}); }
    bool boolean(bool flag) override { return Add(Value::Word, flag ? "true" : "false"); }
    bool number_integer(int64_t number) override { return Add(Value::Word, std::to_string(number)); }
    bool number_unsigned(uint64_t number) override { return Add(Value::Word, std::to_string(number)); }
    // Keeps the digits as they were written, since going through double and back could change
    // them.
    bool number_float(double, const std::string& written) override { return Add(Value::Word, written); }
    bool string(std::string& text) override { return Add(Value::Text, std::move(text)); }
    bool binary(binary_t&) override { return false; }  // JSON text has none
    bool start_object(size_t) override { return Open(Value::Object); }
    bool start_array(size_t) override { return Open(Value::List); }
    bool end_object() override { return Close(); }
    bool end_array() override { return Close(); }
    bool key(std::string& name) override {
        key_ = std::move(name);
        return true;
    }
    bool parse_error(size_t, const std::string&, const Json::exception& error) override {
        std::string message = error.what();  // "[json.exception.parse_error.101] parse error at line 1, column 2: …"
        throw ParseError(0, message.substr(message.find("] ") + 2));
    }

private:
    static constexpr size_t deepest = 100;

    // Puts a value into the innermost open object or list, or makes it the root when none is open.
    // The key is taken and emptied at once, so the items of a list, which get no key event, don't
    // inherit the last name seen.
    bool Add(Value::Form form, std::string text) {
        Value value{form, 0, std::exchange(key_, {}), std::move(text), {}};
        if (open_.empty())
            root = std::move(value);
        else
            open_.back()->items.push_back(std::move(value));
        return true;
    }
    bool Open(Value::Form form) {
        // The outermost bracket opens at size 0, so 100 levels are accepted and the 101st throws.
        if (open_.size() == deepest) throw ParseError(0, "nested too deeply");
        // Add must come before the push: it places the new node in its parent, and only then is
        // there an address to remember. From then on new values go into this node and not into its
        // parent.
        Add(form, {});
        open_.push_back(open_.empty() ? &root : &open_.back()->items.back());
        return true;
    }
    bool Close() {
        open_.pop_back();
        return true;
    }

    std::vector<Value*> open_;  // no list grows while one of its items is open, so these stay valid
    std::string key_;
};

Value ParseJson(std::string_view json) {
    TreeBuilder tree;
    Json::sax_parse(json, &tree);
    return std::move(tree.root);
}

class JsonReader final : public Reader {
public:
    JsonReader() : Reader(Rules::Json) {}
    void Report(int line, const std::string& message) override { throw ParseError(line, message); }
    void ReportUnknown(const Value&, std::string_view, const std::string&) override {}  // newer versions add members
    void ReadObject(void*, const Kind&, const Value& from) override {
        Report(from.line, from.key + ": a record can't hold objects of the scene");
    }
};

// ---- writing

class Writer {
public:
    explicit Writer(JsonStyle style) : indented_(style == JsonStyle::Indented) {}
    std::string text;

    void Write(const void* from, const Kind& kind);
    void WriteFields(const void* record, const FieldList& fields) {
        Begin('{');
        for (auto& field : fields.all) {
            WriteKey(field.name);
            Write(field.In(record), *field.kind);
        }
        End('}');
    }

private:
    void Begin(char bracket) {
        text += bracket;
        ++depth_;
        first_ = true;
    }
    // Empty brackets stay together, as in "[]". Setting first_ to false tells the outer level that
    // it has an item now: in {"a":[],"b":1} this is what brings the comma before "b".
    void End(char bracket) {
        --depth_;
        if (!first_) StartLine();
        text += bracket;
        first_ = false;
    }
    void NextItem() {
        if (!std::exchange(first_, false)) text += ',';
        StartLine();
    }
    void StartLine() {
        if (indented_) text.append("\n").append(size_t(depth_) * 4, ' ');
    }
    void WriteKey(std::string_view name) {
        NextItem();
        AppendQuoted(text, name);
        text += indented_ ? ": " : ":";
    }

    template <class Number>
    void WriteNumber(Number number) {
        // Without a format, to_chars gives the shortest digits that read back as the same number,
        // at most 24 characters for a double. It writes no closing zero, so the end pointer marks
        // where to stop.
        char digits[40];
        text.append(digits, std::to_chars(digits, digits + sizeof digits, number).ptr);
    }
    template <class Real>
    void WriteReal(const void* from) {
        Real number = *static_cast<const Real*>(from);
        if (std::isfinite(number))
            WriteNumber(number);
        else
            text += "null";  // JSON has no word for it
    }
    // GetInteger returns long long, in which the largest uint64_t, 18446744073709551615, would
    // come out as -1. Unsigned 8-byte values are therefore read directly; smaller ones fit.
    void WriteInteger(const void* from, const Kind& kind) {
        if (kind.size == 8 && !kind.isSigned)
            WriteNumber(*static_cast<const uint64_t*>(from));
        else
            WriteNumber(GetInteger(from, kind));
    }
    void WriteList(const void* from, const Kind& kind) {
        auto [first, count] = kind.items(from);
        Begin('[');
        for (size_t i = 0; i < count; ++i) {
            NextItem();
            Write(static_cast<const char*>(first) + i * kind.item->size, *kind.item);
        }
        End(']');
    }
    // kind.each takes a plain function pointer, which can't carry captures, so the address of
    // visit travels as the context. It stays valid because each makes its calls before it returns.
    template <class F>
    static void ForEach(const void* collection, const Kind& kind, F visit) {
        kind.each(
            collection,
            [](void* context, const void* key, const void* item) { (*static_cast<F*>(context))(key, item); }, &visit);
    }
    void WriteSet(const void* from, const Kind& kind) {
        Begin('[');
        ForEach(from, kind, [&](const void* item, const void*) {
            NextItem();
            Write(item, *kind.key);
        });
        End(']');
    }
    void WriteTable(const void* from, const Kind& kind) {
        Begin('{');
        ForEach(from, kind, [&](const void* key, const void* item) {
            // JSON member names are strings, so a number or a choice is written as its digits in
            // quotes: key 7 becomes "7".
            if (kind.key->form == Kind::Text)
                WriteKey(*static_cast<const std::string*>(key));
            else
                WriteKey(std::to_string(GetInteger(key, *kind.key)));
            Write(item, *kind.item);
        });
        End('}');
    }

    bool indented_;
    bool first_ = true;  // no item was written yet between the innermost brackets
    int depth_ = 0;
};

void Writer::Write(const void* from, const Kind& kind) {
    switch (kind.form) {
        case Kind::Flag:
            text += *static_cast<const bool*>(from) ? "true" : "false";
            return;
        case Kind::Integer:
        case Kind::Choice:
            return WriteInteger(from, kind);
        case Kind::Real:
            // The width matters for the digits: a float 0.1 is written as 0.1, but widened to
            // double it would be 0.10000000149011612.
            return kind.size == sizeof(float) ? WriteReal<float>(from) : WriteReal<double>(from);
        case Kind::Text:
            return AppendQuoted(text, *static_cast<const std::string*>(from));
        case Kind::Word:
            return AppendQuoted(text, kind.toWord(from));
        case Kind::Record:
            return WriteFields(from, kind.fields());
        case Kind::List:
            return WriteList(from, kind);
        case Kind::Set:
            return WriteSet(from, kind);
        case Kind::Table:
            return WriteTable(from, kind);
        case Kind::Maybe:
            if (auto [item, count] = kind.items(from); count) return Write(item, *kind.item);
            [[fallthrough]];
        case Kind::Reference:  // what lives in a scene is not stored
        case Kind::Shared:
        case Kind::Owned:
        case Kind::Address:
            text += "null";
    }
}

}  // namespace

std::string WriteJson(const void* value, const Kind& kind, JsonStyle style) {
    Writer writer(style);
    writer.Write(value, kind);
    return std::move(writer.text);
}
std::string WriteJson(const void* record, const FieldList& fields, JsonStyle style) {
    Writer writer(style);
    writer.WriteFields(record, fields);
    return std::move(writer.text);
}

void ReadJson(void* value, const Kind& kind, std::string_view json) {
    // The whole text is parsed before the value is touched, so broken JSON leaves it as it was.
    // Errors that JsonReader reports come later, when some fields may already be filled.
    JsonReader().Read(value, kind, ParseJson(json));
}
void ReadJson(void* record, const FieldList& fields, std::string_view json) {
    JsonReader().ReadFields(record, fields, ParseJson(json), "");
}

void AppendQuoted(std::string& json, std::string_view text) {
    json += Json(text).dump(-1, ' ', false, Json::error_handler_t::replace);  // a broken character becomes U+FFFD
}

}  // namespace engine
