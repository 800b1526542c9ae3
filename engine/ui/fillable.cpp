#include "engine/ui/fillable.h"

#include <numbers>

namespace engine {

void Fillable::Fields(FieldList& f) {
    Graphic::Fields(f);
    FIELDS(f, fillMethod, fillOrigin, fillAmount, fillClockwise);
}
void Fillable::KeepFilled(Mesh& mesh, const Rect& area) const {
    FillMesh(mesh, area, fillMethod, fillOrigin, fillAmount, fillClockwise);
}

FilledParts PartsOf(const Rect& area, FillMethod method, int origin, float amount, bool clockwise) {
    // Where a filling starts: a place in the area, and the way in which one that turns counter-clockwise sets out.
    struct Start {
        vec2 place, way;
    };
    static constexpr vec2 right(1, 0), up(0, 1), left(-1, 0), down(0, -1);
    static constexpr std::array<Start, 4> corners{{{{0, 0}, right}, {{0, 1}, down}, {{1, 1}, left}, {{1, 0}, up}}},
        sides{{{{.5f, 0}, right}, {{0, .5f}, down}, {{.5f, 1}, left}, {{1, .5f}, up}}},
        middle{{{{.5f, .5f}, down}, {{.5f, .5f}, right}, {{.5f, .5f}, up}, {{.5f, .5f}, left}}};
    constexpr vec3 everything(0, 0, 1);

    const bool isLinear = method == FillMethod::Horizontal || method == FillMethod::Vertical;
    auto& starts = method == FillMethod::Radial360 ? middle : method == FillMethod::Radial90 ? corners : sides;
    size_t index = size_t(glm::clamp(origin, 0, 3));
    if (isLinear) index = (index > 0 ? 2 : 0) + (method == FillMethod::Horizontal);
    const vec2 place = glm::mix(area.min, area.max, starts[index].place);
    vec2 x = starts[index].way, y(-x.y, x.x);
    auto line = [place](vec2 inward) { return vec3(inward, -glm::dot(inward, place)); };

    amount = glm::clamp(amount, 0.f, 1.f);
    if (amount >= 1) return {{{{everything, everything}}}, 1};
    if (amount <= 0) return {{}, 0};
    if (isLinear) {
        const float length = glm::dot(glm::abs(y), area.Size()) * amount;
        return {{{{line(-y) + vec3(0, 0, length), everything}}}, 1};
    }

    // Clockwise it sets out from the other side of what it may fill.
    if (clockwise && method == FillMethod::Radial90)
        std::swap(x, y);
    else if (clockwise && method == FillMethod::Radial180)
        x = -x;
    else if (clockwise)
        y = -y;
    const float quarters = method == FillMethod::Radial90 ? 1 : method == FillMethod::Radial180 ? 2 : 4;
    const float angle = amount * quarters * std::numbers::pi_v<float> / 2;
    const vec3 swept = line(x * std::sin(angle) - y * std::cos(angle));
    if (angle <= std::numbers::pi_v<float>) return {{{{line(y), swept}}}, 1};
    return {{{{line(y), everything}, {line(-y), swept}}}, 2};
}

void FillMesh(Mesh& mesh, const Rect& area, FillMethod method, int origin, float amount, bool clockwise) {
    if (amount >= 1) return;
    Mesh result;
    for (auto& lines : PartsOf(area, method, origin, amount, clockwise)) {
        Mesh part = mesh;
        for (vec3 line : lines) CutAlong(part, line, Cut::KeepPositiveSide);
        result.Append(part);
    }
    mesh = std::move(result);
}

}  // namespace engine
