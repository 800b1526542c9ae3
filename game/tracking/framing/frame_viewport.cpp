#include "game/tracking/framing/frame_viewport.h"

#include "engine/base/storage.h"

namespace Lumora {

engine::vec3 FrameViewportAdjustment::ClampValue(engine::vec3 value) {
    float zoom = std::clamp(value.z, 1.f, 4.f);
    float most = 0.5f - 0.5f / zoom;
    return {std::clamp(value.x, -most, most), std::clamp(value.y, -most, most), zoom};
}

void FrameViewportAdjustment::SetValue(engine::vec3 value) {
    value_ = ClampValue(value);
    OnValueSet();
}

static const std::string keys[] = {"lumora.frameViewportAdjustment.x", "lumora.frameViewportAdjustment.y",
                                   "lumora.frameViewportAdjustment.z"};

void PersistedFrameViewportAdjustment::Reload() {
    engine::vec3 value = unchanged;
    for (int i = 0; i < 3; ++i) value[i] = engine::Prefs().GetFloat(keys[i], value[i]);
    InitValue(value);
}

void PersistedFrameViewportAdjustment::OnValueSet() {
    for (int i = 0; i < 3; ++i) engine::Prefs().SetFloat(keys[i], GetValue()[i]);
    engine::Prefs().Save();
}

void PersistedFrameViewportAdjustment::ResetValue() {
    for (auto& key : keys) engine::Prefs().Delete(key);
    Reload();
}

cv::Rect ViewportInFrame(float aspectRatio, std::span<const engine::vec3> adjustments, int frameWidth, int frameHeight,
                         bool mirrored, bool inverted) {
    auto rounded = [](float x) { return std::nearbyint(x); };  // halves to even
    engine::vec2 frame(frameWidth, frameHeight);

    // The largest centred rectangle of this shape, in shares of the frame.
    engine::vec2 first(0), last;
    if (aspectRatio > frame.x / frame.y)
        first.y = (frame.y - rounded(frame.x / aspectRatio)) * 0.5f / frame.y;
    else if (aspectRatio < frame.x / frame.y)
        first.x = (frame.x - rounded(aspectRatio * frame.y)) * 0.5f / frame.x;
    last = engine::vec2(1) - first;

    // Each adjustment zooms about a point and moves it to the middle: undone from the last one to the first.
    for (size_t i = adjustments.size(); i-- > 0;) {
        engine::vec2 middle = engine::vec2(adjustments[i]) + 0.5f;
        first = (first - 0.5f) / adjustments[i].z + middle;
        last = (last - 0.5f) / adjustments[i].z + middle;
    }

    first *= frame, last *= frame;
    if (mirrored) std::tie(first.x, last.x) = std::pair(frame.x - last.x, frame.x - first.x);
    if (inverted) std::tie(first.y, last.y) = std::pair(frame.y - last.y, frame.y - first.y);
    cv::Point topLeft(int(rounded(first.x)), int(rounded(first.y)));
    return {topLeft, cv::Point(int(rounded(last.x)), int(rounded(last.y)))};
}

std::vector<engine::vec3> FrameViewport::Values() const {
    std::vector<engine::vec3> values;
    for (auto& adjustment : adjustments_) values.push_back(adjustment->GetValue());
    return values;
}

cv::Rect FrameViewport::ViewportInFrame(int frameWidth, int frameHeight, bool mirrored, bool inverted) const {
    float ratio = ProcessFrameAspectRatioExtension::GetValue(GlobalOptions::Shared().processFrameAspectRatio);
    return Lumora::ViewportInFrame(ratio, Values(), frameWidth, frameHeight, mirrored, inverted);
}

}  // namespace Lumora
