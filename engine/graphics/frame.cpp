#include "engine/graphics/frame.h"

#include <algorithm>

namespace engine {
namespace {

struct SortKey {
    int queue, order;
    float depth;
    const Item* item;

    bool operator<(const SortKey& other) const {
        if (queue != other.queue) return queue < other.queue;
        if (order != other.order) return order < other.order;
        return depth < other.depth;
    }
};

void AppendMesh(Frame& frame, const Item& item) {
    const size_t base = frame.vertices.size();
    frame.vertices.insert(frame.vertices.end(), item.mesh->vertices.begin(), item.mesh->vertices.end());
    std::span<Vertex> added(frame.vertices.data() + base, frame.vertices.size() - base);
    if (item.place != mat4(1)) {
        const glm::mat3 turn(item.place);
        for (Vertex& v : added) v.position = turn * v.position + vec3(item.place[3]);
        if (item.material->IsOpaque())  // solids have normals
            for (Vertex& v : added) {
                vec3 normal = turn * vec3(v.uv1);
                float length = glm::length(normal);
                if (length > 0) v.uv1 = vec4(normal / length, v.uv1.w);
            }
    }
    if (item.tint != Color32())
        for (Vertex& v : added) v.color = v.color * item.tint;
    const size_t first = frame.indices.size();
    for (uint32_t index : item.mesh->indices) frame.indices.push_back(uint32_t(base) + index);
    if (item.isMirrored)
        for (size_t i = first; i < frame.indices.size(); i += 3) std::swap(frame.indices[i], frame.indices[i + 1]);
}

// Whether all of it lies beyond one side of the picture. Only solids stand where their corners are: what shines gets
// its size later.
bool IsOutside(const Item& item, const mat4& toPicture) {
    if (!item.material->IsOpaque()) return false;
    vec3 min = item.mesh->vertices[0].position, max = min;
    for (const Vertex& v : item.mesh->vertices) {
        min = glm::min(min, v.position);
        max = glm::max(max, v.position);
    }
    int corners[4] = {};  // beyond the left, right, lower and upper side
    for (int i = 0; i < 8; ++i) {
        const vec3 corner(i & 1 ? max.x : min.x, i & 2 ? max.y : min.y, i & 4 ? max.z : min.z);
        const vec4 at = toPicture * item.place * vec4(corner, 1);
        corners[0] += at.x < -at.w;
        corners[1] += at.x > at.w;
        corners[2] += at.y < -at.w;
        corners[3] += at.y > at.w;
    }
    return std::ranges::count(corners, 8) > 0;
}

Pass ComposePass(const View& view, std::span<const Item> items, Frame& frame) {
    std::vector<SortKey> keys;
    const mat4 toPicture = view.projection * view.view;
    for (const Item& item : items) {
        if (!(item.layer & view.layers) || item.mesh->IsEmpty() || IsOutside(item, toPicture)) continue;
        float distance = (view.view * item.place[3]).z;
        // What is solid goes from front to back and hides the rest cheaply; what shines through must go back to front.
        keys.push_back({item.material->queue, item.order, item.material->IsOpaque() ? distance : -distance, &item});
    }
    std::stable_sort(keys.begin(), keys.end());

    Pass pass{&view, {}};
    for (const SortKey& key : keys) {
        const Item& item = *key.item;
        const uint32_t first = uint32_t(frame.indices.size());
        AppendMesh(frame, item);
        Batch* last = pass.batches.empty() ? nullptr : &pass.batches.back();
        const LayerMask layer = item.material->IsOpaque() ? item.layer : 1;
        if (!last || last->material != item.material || last->texture != item.texture ||
            last->overrides != item.overrides || last->layer != layer)
            last = &pass.batches.emplace_back(Batch{item.material, item.texture, item.overrides, first, 0, layer});
        last->count += uint32_t(item.mesh->indices.size());
    }
    return pass;
}

}  // namespace

LayerMask MaskOf(std::span<const int> layers) {
    LayerMask mask = layers.empty() ? allLayers : 0;
    for (int layer : layers) mask |= LayerMask(1) << layer;
    return mask;
}

static bool IsNear(vec3 place, vec3 camera) {
    return glm::distance(place, camera) <= 5000;  // metres
}
Air::Fog Air::FogOf(vec3 camera) const {
    Fog own;
    for (const Fog& fog : fogs)
        if (IsNear(fog.place, camera)) own = fog;
    return own;
}
Lighting Air::LightingOf(LayerMask layer, vec3 camera) const {
    Lighting lighting;
    int count = 0;
    for (const Light& light : lights) {
        if (!(light.layers & layer) || !IsNear(light.place, camera)) continue;
        lighting.ambient += light.ambient;
        if (count == Lighting::mostLights) continue;
        lighting.directions[count] = light.direction;
        lighting.colors[count++] = light.color;
    }
    if (count == 0) return {{.212f, .227f, .259f}, {{0, -1, 0}}, {vec3(1)}};  // nobody has thought of light
    return lighting;
}

void Compose(std::span<const View> views, std::span<const Item> items, Frame& frame) {
    frame.vertices.clear();
    frame.indices.clear();
    frame.passes.clear();
    std::vector<const View*> inOrder;
    for (const View& view : views) inOrder.push_back(&view);
    std::stable_sort(inOrder.begin(), inOrder.end(), [](auto* a, auto* b) { return a->order < b->order; });
    for (const View* view : inOrder) frame.passes.push_back(ComposePass(*view, items, frame));
}

}  // namespace engine
