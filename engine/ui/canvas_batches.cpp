#include "engine/ui/canvas_batches.h"

#include <algorithm>

namespace engine {

static float Distance(vec3 line, vec3 place) {
    return line.x * place.x + line.y * place.y + line.z;
}

void ApplyMask(Mesh& mesh, const Mask& mask) {
    for (const MaskSide& side : mask) {
        CutAlong(mesh, side.line, Cut::KeepPositiveSide);
        if (side.softness <= 0) continue;
        CutAlong(mesh, side.line - vec3(0, 0, side.softness), Cut::KeepBothSides);  // the fade ends at corners there
        for (Vertex& v : mesh.vertices) {
            const float shown = glm::clamp(Distance(side.line, v.position) / side.softness, 0.f, 1.f);
            v.color.a = uint8_t(float(v.color.a) * shown + .5f);
        }
    }
}

static bool Overlap(const Rect& a, const Rect& b) {
    return a.min.x < b.max.x && b.min.x < a.max.x && a.min.y < b.max.y && b.min.y < a.max.y;
}
static Rect Around(const Rect& a, const Rect& b) {
    return {glm::min(a.min, b.min), glm::max(a.max, b.max)};
}

CanvasBatches::Batch& CanvasBatches::Find(const Material& material, const Texture* texture, const Rect& area) {
    for (size_t i = count_; i-- > 0;) {
        Batch& batch = *batches_[i];
        if (batch.material == &material && batch.texture == texture) return batch;
        if (Overlap(batch.bounds, area) &&
            std::any_of(batch.covered.begin(), batch.covered.end(), [&](auto& r) { return Overlap(r, area); }))
            break;
    }
    if (count_ == batches_.size()) batches_.push_back(std::make_unique<Batch>());
    Batch& fresh = *batches_[count_++];
    fresh.material = &material;
    fresh.texture = texture;
    fresh.mesh.Clear();
    fresh.covered.clear();
    fresh.bounds = area;
    return fresh;
}

void CanvasBatches::Add(const Mesh& mesh, const Material& material, const Texture* texture) {
    const bool isSeen = std::ranges::any_of(mesh.vertices, [](const Vertex& v) { return v.color.a > 0; });
    if (mesh.IsEmpty() || !isSeen) return;
    Rect area{vec2(mesh.vertices[0].position), vec2(mesh.vertices[0].position)};
    for (const Vertex& v : mesh.vertices)
        area = {glm::min(area.min, vec2(v.position)), glm::max(area.max, vec2(v.position))};
    Batch& batch = Find(material, texture, area);
    batch.covered.push_back(area);
    batch.bounds = Around(batch.bounds, area);
    batch.mesh.Append(mesh);
}

void CanvasBatches::List(DrawList& list, const mat4& place, LayerMask layer, int order) const {
    for (size_t i = 0; i < count_; ++i)
        list.items.push_back({.mesh = &batches_[i]->mesh,
                              .material = batches_[i]->material,
                              .texture = batches_[i]->texture,
                              .place = place,
                              .layer = layer,
                              .order = order});
}

}  // namespace engine
