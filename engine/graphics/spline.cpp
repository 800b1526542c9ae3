#include "engine/graphics/spline.h"

#include <glm/geometric.hpp>

#include "engine/animation/path.h"

template struct engine::Registered<engine::SplineRenderer>;

namespace engine {

void SplineRenderer::Fields(FieldList& f) {
    Renderer::Fields(f);
    FIELDS(f, points, soft, light);
}

void SplineRenderer::Draw(DrawList& list) {
    static const Material line("Line");
    constexpr int steps = 8;  // between two points
    mesh_.Clear();
    const int last = int(points.size()) - 1;
    const auto point = [&](int i) { return points[size_t(std::clamp(i, 0, last))]; };
    const auto placeAt = [&](int step) {
        const int i = std::min(step / steps, std::max(last - 1, 0));
        return RoundBend(point(i - 1).position, point(i).position, point(i + 1).position, point(i + 2).position,
                         float(step - i * steps) / steps);
    };
    for (int step = 0; step <= last * steps; ++step) {
        const Point from = point(step / steps), to = point(step / steps + 1);
        const float t = float(step % steps) / steps;
        const vec3 along = placeAt(std::min(step + 1, last * steps)) - placeAt(std::max(step - 1, 0));
        const vec3 direction = glm::length(along) > 0 ? glm::normalize(along) : vec3(0, 1, 0);
        for (float side : {-1.f, 1.f})
            mesh_.vertices.push_back({placeAt(step),
                                      ToColor32(glm::mix(from.color, to.color, t)),
                                      {side, 0, 0, 0},
                                      {direction, glm::mix(from.size, to.size, t) / 2},
                                      {float(light), soft, 0, 0}});
        const auto n = uint32_t(mesh_.vertices.size());
        if (step > 0) mesh_.indices.insert(mesh_.indices.end(), {n - 4, n - 3, n - 1, n - 4, n - 1, n - 2});
    }
    const mat4 inWorld(1);
    AddItem(list, mesh_, line, nullptr, &inWorld);
}

}  // namespace engine
