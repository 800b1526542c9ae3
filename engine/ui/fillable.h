// Graphics that can be shown in part: bars that fill up, rings that close.
#pragma once
#include "engine/ui/graphic.h"

namespace engine {

enum class FillMethod { Horizontal, Vertical, Radial90, Radial180, Radial360 };

class Fillable : public Graphic {
public:
    void Fields(FieldList&) override;

    FillMethod fillMethod = FillMethod::Radial360;
    // Where the filling starts. Horizontal: left, right. Vertical: bottom, top. Radial90: bottom left, top left, top
    // right, bottom right. Radial180: bottom, left, top, right. Radial360: bottom, right, top, left.
    int fillOrigin = 0;
    float fillAmount = 1;  // 0 to 1: of the length, or of the angle
    bool fillClockwise = true;

protected:
    void KeepFilled(Mesh& mesh, const Rect& area) const;
};

// Keeps the part of the mesh that a filling reaches in an area. `origin` and the rest as above.
void FillMesh(Mesh&, const Rect& area, FillMethod, int origin, float amount, bool clockwise);

// What a filling reaches: one or two parts, each on the positive side of two lines, see CutAlong.
struct FilledParts {
    std::array<std::array<vec3, 2>, 2> lines;
    ptrdiff_t count;
    auto begin() const { return lines.begin(); }
    auto end() const { return lines.begin() + count; }
};
FilledParts PartsOf(const Rect& area, FillMethod, int origin, float amount, bool clockwise);

}  // namespace engine
