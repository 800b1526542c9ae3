#include "engine/animation/path.h"

#include <algorithm>
#include <glm/geometric.hpp>

namespace engine {

RoundPath::RoundPath(std::vector<vec3> points, int resolution)
    : points_(std::move(points)), resolution_(float(resolution)) {
    const int pieces = int(points_.size() - 1) * resolution;
    for (int i = 1; i <= pieces; ++i)
        lengths_.push_back(lengths_.back() +
                           glm::distance(Bend(float(i - 1) / resolution_), Bend(float(i) / resolution_)));
}

vec3 RoundPath::At(float part) const {
    const float wanted = part * lengths_.back();
    size_t i = 1;
    while (i + 1 < lengths_.size() && lengths_[i] < wanted) ++i;
    const float piece = std::max(lengths_[i] - lengths_[i - 1], 1e-6f);
    return Bend((float(i - 1) + (wanted - lengths_[i - 1]) / piece) / resolution_);
}

vec3 RoundPath::Bend(float place) const {
    const int last = int(points_.size()) - 1, i = std::clamp(int(place), 0, last - 1);
    const vec3 b = points_[size_t(i)], c = points_[size_t(i + 1)];
    const vec3 a = i > 0 ? points_[size_t(i - 1)] : 2.f * b - c,
               d = i + 1 < last ? points_[size_t(i + 2)] : 2.f * c - b;
    return RoundBend(a, b, c, d, place - float(i));
}

}  // namespace engine
