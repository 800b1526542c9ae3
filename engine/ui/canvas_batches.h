// Turns the graphics of a canvas into few batches. Plain data, no graphics device.
#pragma once
#include "engine/graphics/drawable.h"

namespace engine {

// The sides of the rectangles that cut a graphic. Inside: x * line.x + y * line.y + line.z > 0.
struct MaskSide {
    vec3 line;
    float softness;  // how far inside it the fade reaches
};
using Mask = std::vector<MaskSide>;

// Cuts the triangles and fades their corners: a mask needs no shader and no batch of its own.
void ApplyMask(Mesh&, const Mask&);

// Takes graphics in drawing order. One joins an earlier batch of its material if nothing in between overlaps it.
class CanvasBatches {
public:
    void Clear() { count_ = 0; }
    void Add(const Mesh&, const Material&, const Texture*);
    void List(DrawList&, const mat4& place, LayerMask layer, int order) const;
    size_t Count() const { return count_; }

private:
    struct Batch {
        const Material* material;
        const Texture* texture;
        Mesh mesh;
        std::vector<Rect> covered;
        Rect bounds;
    };
    Batch& Find(const Material&, const Texture*, const Rect& area);

    std::vector<std::unique_ptr<Batch>> batches_;  // kept, so that their memory is used again
    size_t count_ = 0;
};

}  // namespace engine
