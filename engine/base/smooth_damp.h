// Moves a value towards its target like a spring that is damped just enough never to swing past it.
#pragma once
#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>

namespace engine {

// T: float or a vector. Keep `velocity` between the calls; `smoothTime` is about what the way takes, in seconds.
template <class T>
T SmoothDamp(T current, T target, T& velocity, float smoothTime, float maxSpeed, float deltaTime) {
    float pull = 2 / std::max(smoothTime, 1e-4f);
    T way = current - target;
    float length = glm::length(way), longest = maxSpeed * std::max(smoothTime, 1e-4f);
    if (length > longest) way *= longest / length;
    T aim = current - way;

    // The exact motion of the spring over this time.
    float decay = std::exp(-pull * deltaTime);
    T push = (velocity + way * pull) * deltaTime;
    T next = aim + (way + push) * decay;
    T nextVelocity = (velocity - push * pull) * decay;

    if (glm::dot(target - current, next - target) > 0) {  // a target that jumped back
        next = target;
        nextVelocity = T(0);
    }
    velocity = nextVelocity;
    return next;
}

}  // namespace engine
