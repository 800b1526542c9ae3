#include "engine/graphics/camera.h"

#include <glm/gtc/matrix_transform.hpp>

template struct engine::Registered<engine::Camera>;

namespace engine {

static vec2 screenSize(1280, 720);
vec2 ScreenSize() {
    return screenSize;
}
void SetScreenSize(vec2 size) {
    screenSize = glm::max(size, vec2(1));
}

void Camera::Fields(FieldList& f) {
    FIELDS(f, fieldOfView, orthographicSize, nearest, farthest, viewport, layers, order, clear, background, effects,
           runsEffects);
}

vec2 Camera::TargetSize() const {
    return target ? vec2(target->width, target->height) : ScreenSize();
}

// A node's scale has no say in what its camera sees.
static mat4 WithoutScale(mat4 place) {
    for (int axis = 0; axis < 3; ++axis)
        if (float length = glm::length(place[axis]); length > 0) place[axis] /= length;
    return place;
}

View Camera::GetView() const {
    View v;
    v.view = glm::inverse(WithoutScale(GetNode().ToWorld()));
    const vec2 size = TargetSize() * glm::max(viewport.Size(), vec2(1e-4f));
    const float aspect = size.x / size.y, half = orthographicSize;
    v.projection = half > 0 ? glm::orthoLH_NO(-half * aspect, half * aspect, -half, half, nearest, farthest)
                            : glm::perspectiveLH_NO(glm::radians(fieldOfView), aspect, nearest, farthest);
    v.viewport = viewport;
    v.layers = MaskOf(layers);
    v.order = order;
    v.clear = clear;
    v.background = background;
    v.target = target;
    if (runsEffects) v.effects = effects;
    return v;
}
void Camera::Draw(DrawList& list) {
    list.views.push_back(GetView());
}

vec3 Camera::WorldToScreen(vec3 place) const {
    const View v = GetView();
    const vec4 seen = v.view * vec4(place, 1), clip = v.projection * seen;
    const vec2 inView = vec2(clip) / clip.w * .5f + .5f;
    return {(viewport.min + inView * viewport.Size()) * TargetSize(), seen.z};
}
vec3 Camera::ScreenToWorld(vec3 place) const {
    const View v = GetView();
    const vec2 inView = (vec2(place) / TargetSize() - viewport.min) / viewport.Size() * 2.f - 1.f;
    const bool isFlat = orthographicSize > 0;
    const vec2 reach(1 / v.projection[0][0], 1 / v.projection[1][1]);  // half of what is seen, at distance 1
    const vec3 seen(inView * reach * (isFlat ? 1.f : place.z), place.z);
    return vec3(glm::inverse(v.view) * vec4(seen, 1));
}

// Those that draw into a texture come last.
Camera* FindCamera(World& world, int layer) {
    Camera* first = nullptr;
    const auto rank = [](const Camera& camera) { return std::pair(camera.target != nullptr, camera.order); };
    for (Camera* camera : world.Root().GetInTree<Camera>()) {
        const bool sees = camera->layers.empty() || std::count(camera->layers.begin(), camera->layers.end(), layer);
        if (camera->IsActiveAndEnabled() && sees && (!first || rank(*camera) < rank(*first))) first = camera;
    }
    return first;
}

}  // namespace engine
