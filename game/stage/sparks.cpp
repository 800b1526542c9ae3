#include "game/stage/sparks.h"

#include <numbers>

#include "engine/base/random.h"

template struct engine::Registered<Durazi::Sparks>;

namespace Durazi {

void Sparks::Fields(FieldList& f) {
    Renderer::Fields(f);
    FIELDS(f, count, reach, bursts, smallest, largest, colors);
}
void Sparks::Draw(DrawList& list) {
    static const Material glow("Glow");
    mesh_.Clear();
    Random random(5);  // every spark keeps its place from frame to frame
    const auto time = float(Frames().Time());
    for (int i = 0; i < count; ++i) {
        const float turn = float(random.Unit()) * 2 * std::numbers::pi_v<float>;
        const float height = float(random.Between(-1., 1.)), across = std::sqrt(1 - height * height);
        const auto way = float(std::sqrt(random.Unit()));
        vec3 at = vec3(across * std::cos(turn), height, across * std::sin(turn)) * way;
        if (!bursts) at = {std::cos(turn) * way, height, float(random.Between(-1., 1.))};
        at.y += .03f * std::sin(time + turn * 3);
        auto size = float(random.Between(smallest, largest));
        vec4 color = colors.empty() ? vec4(1) : colors[size_t(random.Between(0, int(colors.size())))];
        if (bursts) {
            size *= 1.25f - .6f * way;
            color.a *= 1.1f - .75f * way;
        }
        auto corner = [&](float x, float y) {
            return Vertex{at * reach, ToColor32(color), {x, y, 0, 0}, {size, size, 0, 0}, {}};
        };
        mesh_.AddQuad(corner(-1, -1), corner(-1, 1), corner(1, 1), corner(1, -1));
    }
    AddItem(list, mesh_, glow);
}

}  // namespace Durazi
