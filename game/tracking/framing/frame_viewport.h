// Which part of the camera picture the detectors see: pans and zooms, and the rectangle that comes of them.
#pragma once
#include <opencv2/core/types.hpp>

#include "engine/objects/geometry.h"
#include "game/tracking/global_options.h"

namespace Lumora {

// One pan and zoom. x and y: the middle of what stays visible, from the frame's middle, in shares of width and height;
// z: the zoom. It never leaves the frame. Main thread.
class FrameViewportAdjustment {
public:
    virtual ~FrameViewportAdjustment() = default;
    void SetValue(engine::vec3 value);
    void AdjustValue(engine::vec3 delta) { SetValue(value_ + delta); }
    engine::vec3 GetValue() const { return value_; }
    static engine::vec3 ClampValue(engine::vec3 value);
    virtual void ResetValue() = 0;

protected:
    static constexpr engine::vec3 unchanged{0, 0, 1};
    void InitValue(engine::vec3 value) { value_ = ClampValue(value); }
    virtual void OnValueSet() = 0;

private:
    engine::vec3 value_ = unchanged;
};

// The player's own framing, kept in the preferences.
class PersistedFrameViewportAdjustment : public FrameViewportAdjustment {
public:
    void Reload();  // at every start of a frame source; until then nothing is adjusted
    void ResetValue() override;

private:
    void OnValueSet() override;
};

class TransientFrameViewportAdjustment : public FrameViewportAdjustment {
public:
    void ResetValue() override { SetValue(unchanged); }

private:
    void OnValueSet() override {}
};

// The visible rectangle of a raw frame in its pixels, not cut to the frame. Adjustments act in their order and are
// told as the detectors see the picture: `mirrored` and `inverted` say how that differs from the raw one. Any thread.
cv::Rect ViewportInFrame(float aspectRatio, std::span<const engine::vec3> adjustments, int frameWidth, int frameHeight,
                         bool mirrored, bool inverted);

class FrameViewport {
public:
    using Adjustments = std::vector<std::shared_ptr<FrameViewportAdjustment>>;
    explicit FrameViewport(Adjustments adjustments = {}) : adjustments_(std::move(adjustments)) {}
    void AddAdjustment(std::shared_ptr<FrameViewportAdjustment> adjustment) {
        adjustments_.push_back(std::move(adjustment));
    }
    std::vector<engine::vec3> Values() const;
    cv::Rect ViewportInFrame(int frameWidth, int frameHeight, bool mirrored, bool inverted) const;

private:
    Adjustments adjustments_;
};

}  // namespace Lumora
