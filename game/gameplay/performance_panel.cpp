#include "game/gameplay/performance_panel.h"

#include "engine/program/pictures.h"
#include "engine/ui/text.h"

template struct engine::Registered<Durazi::DebugPerformancePanel>;

namespace Durazi {

using engine::vec4;

static vec4 ColorOf(double rate, double good, double bearable) {
    if (rate >= good) return {0, 1, 0, 1};
    if (rate >= bearable) return {1, 0.92156863f, 0.015686275f, 1};
    return {1, 0, 0, 1};
}
vec4 DebugPerformancePanel::GetPoseColor(double rate) {
    return ColorOf(rate, 25, 15);
}
vec4 DebugPerformancePanel::GetRenderColor(double rate) {
    return ColorOf(rate, 55, 28);
}

double DebugPerformancePanel::Aggregator::Record(double time) {
    const double oldest = std::exchange(times_[next_], time);
    next_ = (next_ + 1) % times_.size();
    return double(times_.size()) / (time - oldest);
}

void DebugPerformancePanel::Fields(engine::FieldList& f) {
    FIELDS(f, poseShortTermLabel, poseLongTermLabel, renderShortTermLabel, renderLongTermLabel);
}

void DebugPerformancePanel::Initialize(engine::Ref<Lumora::BodyPoseDetectionManager> targetDetectionManager) {
    if (detectionManager_) detectionManager_->captureBodyPoseDetection.Remove(*this);
    detectionManager_ = targetDetectionManager;
    detectionManager_->captureBodyPoseDetection.Add(
        *this, [this](const Lumora::BodyPoseDetectionPointer&) { HandlePoseResult(); });
}

void DebugPerformancePanel::OnEnable() {
    engine::ShownPictures().shown.Add(*this, [this](const engine::PictureTime& time) { HandlePicture(time.whole); });
}
void DebugPerformancePanel::OnDisable() {
    engine::ShownPictures().shown.Remove(*this);
    if (detectionManager_) detectionManager_->captureBodyPoseDetection.Remove(*this);
}

static void Show(engine::Text& label, const char* format, double rate, const vec4& color) {
    std::array<char, 32> text;
    std::snprintf(text.data(), text.size(), format, rate);
    label.text = text.data();
    label.color = color;
}

void DebugPerformancePanel::HandlePoseResult() {
    const double now = engine::Frames().Time(), recent = poseShortTerm_.Record(now), usual = poseLongTerm_.Record(now);
    Show(*poseShortTermLabel, "(%.2f)", recent, GetPoseColor(recent));
    Show(*poseLongTermLabel, "%.2f", usual, GetPoseColor(usual));
}

void DebugPerformancePanel::HandlePicture(double seconds) {
    pictureTime_ += seconds;
    const double recent = renderShortTerm_.Record(pictureTime_), usual = renderLongTerm_.Record(pictureTime_);
    Show(*renderShortTermLabel, "(%.2f)", recent, GetRenderColor(recent));
    Show(*renderLongTermLabel, "%.2f", usual, GetRenderColor(usual));
}

}  // namespace Durazi
