#include "game/ui/widgets/background_globe.h"

#include <glm/trigonometric.hpp>

#include "engine/animation/tween.h"
#include "engine/base/random.h"
#include "engine/graphics/particles.h"

template struct engine::Registered<Durazi::GlobeDiamonds>;
template struct engine::Registered<Durazi::BackgroundGlobeParticleSystem>;
template struct engine::Registered<Durazi::BackgroundGlobeSlice>;
template struct engine::Registered<Durazi::BackgroundGlobe>;
template struct engine::Registered<Durazi::LatLongCamera>;

namespace Durazi {

// ---- what is seen ----
void GlobeDiamonds::Fields(FieldList& f) {
    Renderer::Fields(f);
    FIELDS(f, radius, span, latitudes, step, size);
}
void GlobeDiamonds::OnCreate() {
    Random chance(7);  // every slice is the same
    const int columns = int(std::lround(span / step));
    bool isOdd = false;
    for (float latitude = latitudes.x; latitude < latitudes.y; latitude += step * .9f, isOdd = !isOdd)
        for (int i = 0; i < columns; ++i) {
            const float up = glm::radians(latitude), aside = glm::radians((float(i) + (isOdd ? .5f : 0)) * step);
            const vec3 out(std::sin(aside) * std::cos(up), std::sin(up), -std::cos(aside) * std::cos(up));
            const vec3 right = glm::normalize(glm::cross(vec3(0, 1, 0), out)) * (size / 2 * std::cos(up)),
                       north = glm::cross(out, right);
            const auto alpha = float(.3 + .55 * chance.Unit() * chance.Unit());
            auto corner = [&](float x, float y) {
                return Vertex{out * radius + right * x + north * y, ToColor32({1, 1, 1, alpha}), {x, y, 0, 0}, {}, {}};
            };
            mesh_.AddQuad(corner(-1, 0), corner(0, 1), corner(1, 0), corner(0, -1));
        }
}
void GlobeDiamonds::Draw(DrawList& list) {
    static const Material sparkle("Sparkle");
    AddItem(list, mesh_, sparkle);
}

std::vector<Renderer*> BackgroundGlobeParticleSystem::Lights() const {
    std::vector<Renderer*> lights = GetNode().GetInTree<Renderer>();
    std::erase_if(lights, [](Renderer* renderer) { return dynamic_cast<ParticleSystem*>(renderer); });
    return lights;
}
void BackgroundGlobeParticleSystem::OnCreate() {
    for (Renderer* light : Lights()) light->color.a = 0;
}
void BackgroundGlobeParticleSystem::Kill() {
    for (ParticleSystem* system : GetNode().GetInTree<ParticleSystem>()) system->Stop();
    Fade(0);
}
void BackgroundGlobeParticleSystem::Revive() {
    for (ParticleSystem* system : GetNode().GetInTree<ParticleSystem>()) system->Play();
    Fade(1);
}
void BackgroundGlobeParticleSystem::Fade(float alpha) {
    constexpr float seconds = .75f;
    KillTweens(*this);
    for (Renderer* light : Lights()) TweenTo(*this, light->color.a, alpha, seconds);
}

// ---- the ring of slices ----
void BackgroundGlobeSlice::Fields(FieldList& f) {
    FIELDS(f, span, offset);
}
void BackgroundGlobe::Fields(FieldList& f) {
    FIELDS(f, presets, presetIndex, numExtraSlices, longitude);
}
void BackgroundGlobe::OnStart() {
    started_ = true;
    if (presetIndex >= 0) Activate(presets.at(size_t(presetIndex)));
}
void BackgroundGlobe::SetPresetIndex(int index) {
    if (index == presetIndex) return;
    if (started_ && presetIndex >= 0) Deactivate(size_t(presetIndex)).Forget();
    presetIndex = index;
    if (started_ && index >= 0) Activate(presets.at(size_t(index)));
}
void BackgroundGlobe::SetLongitude(float degrees) {
    longitude = degrees;
    if (presetIndex >= 0) Ensure(presets.at(size_t(presetIndex)));
}
std::vector<BackgroundGlobe::SliceEntry> BackgroundGlobe::Slices() const {
    return presetIndex < 0 ? std::vector<SliceEntry>() : presets[size_t(presetIndex)].activeSlices_;
}

static void Turn(const BackgroundGlobe::SliceEntry& slice) {
    const BackgroundGlobeSlice& instance = *slice.sliceInstance;
    instance.GetNode().rotation = {0, -instance.span * float(slice.sliceIndex) - instance.offset, 0};
}

void BackgroundGlobe::Activate(Preset& preset) {
    ++preset.version_;
    if (preset.activeSlices_.empty()) {
        const int first = int(std::floor(longitude / preset.sliceTemplate->span)) - numExtraSlices;
        for (int i = 0; i <= 2 * numExtraSlices; ++i) {
            preset.activeSlices_.push_back({first + i, Instantiate(*preset.sliceTemplate, GetNode())});
            Turn(preset.activeSlices_.back());
        }
        preset.activeEnvironment_ = Instantiate(*preset.environmentTemplate, GetNode());
    } else {  // it was going, and comes back
        Ensure(preset);
    }
    for (auto& slice : preset.activeSlices_) slice.sliceInstance->Revive();
    preset.activeEnvironment_->Revive();
}

// Each slice takes the one place around the longitude that is a whole number of rings away.
void BackgroundGlobe::Ensure(Preset& preset) {
    const int count = int(preset.activeSlices_.size());
    if (count == 0) return;
    const int first = int(std::floor(longitude / preset.sliceTemplate->span)) - numExtraSlices;
    for (SliceEntry& slice : preset.activeSlices_) {
        const int place = ((slice.sliceIndex - first) % count + count) % count;
        if (std::exchange(slice.sliceIndex, first + place) != slice.sliceIndex) Turn(slice);
    }
    std::ranges::sort(preset.activeSlices_, {}, &SliceEntry::sliceIndex);
}

Task<> BackgroundGlobe::Deactivate(size_t index) {
    const int version = ++presets[index].version_;
    for (auto& slice : presets[index].activeSlices_) slice.sliceInstance->Kill();
    presets[index].activeEnvironment_->Kill();
    co_await Seconds(presets[index].zombieTime);
    Preset& preset = presets[index];
    if (preset.version_ != version) co_return;
    for (auto& slice : preset.activeSlices_) slice.sliceInstance->GetNode().Destroy();
    preset.activeSlices_.clear();
    preset.activeEnvironment_->GetNode().Destroy();
}

// ---- the camera ----
void LatLongCamera::Fields(FieldList& f) {
    FIELDS(f, latitude, longitude, radius, latitudeRotator, longitudeRotator, cameraPositioner);
}
void LatLongCamera::OnCreate() {
    SetLatLongDegrees({latitude, longitude});
    SetRadius(radius);
}
void LatLongCamera::SetLatLongDegrees(vec2 degrees) {
    latitude = degrees.x;
    longitude = degrees.y;
    latitudeRotator->rotation = {latitude, 0, 0};
    longitudeRotator->rotation = {0, -longitude, 0};
}
void LatLongCamera::SetRadius(float metres) {
    radius = metres;
    cameraPositioner->position = {0, 0, -radius};
}

LatLongTracker& LatLongTracker::BindFrom(Stream<vec2> deltaLatLong, vec2 initialDelta) {
    Unbind();
    const vec2 offset = latLongProperty_.Get() - initialDelta;
    ForEach(binding_, std::move(deltaLatLong), [this, offset](vec2 delta) {
        latLongProperty_.Set(offset + delta);
    }).Forget();
    return *this;
}
LatLongTracker& LatLongTracker::BindFrom(const Property<vec2>& source, vec2 scale) {
    return BindFrom(Map(source.Values(), [scale](vec2 value) { return value * scale; }), source.Get() * scale);
}

}  // namespace Durazi
