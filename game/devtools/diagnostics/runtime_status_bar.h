// A line at the edge of the screen for developers and testers: versions, sizes, rates, times, memory, and what camera
// and detectors say of themselves. F4 shows and hides it in every running game.
#pragma once
#include "engine/async/stream.h"
#include "game/devtools/diagnostics/key_sequence_toggle.h"
#include "game/tracking/runtime_status_bar.h"

namespace engine {
class Button;
class Canvas;
class Text;
}  // namespace engine

namespace RuntimeStatus {

// What the latest interval measured; all 0 while the next one begins.
struct IntervalStatus {
    float renderFps = 0, renderTimeMax = 0 /* seconds */, cameraFps = 0;
    float memAllocated = 0, memReserved = 0;  // MiB
    bool operator==(const IntervalStatus&) const = default;
};

// There is one for the whole program: the first, which outlives its scene.
class RuntimeStatusBar final : public engine::Component, public Lumora::RuntimeStatusBar {
public:
    bool autoEnable = false;
    KeySequenceToggle toggle, internalToggle;  // the second one only for developers
    float doubleToggleTime = .5f;              // seconds: toggled twice, it shows and opens for developers
    float updateInterval = 2;                  // seconds; the first interval is short
    engine::Ref<engine::Canvas> canvas;
    engine::Ref<engine::Button> bar;
    engine::Ref<engine::Text> label;
    engine::Ref<engine::Node> details, content;  // hold what other tools add; the first one opens and closes

    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnStart() override;
    void OnUpdate() override;
    void OnDestroy() override;

    void AddMetricSample(std::string_view key, double value, std::string_view unit, bool showAvg, bool showMax,
                         bool showFps) override;
    void SetModelBytes(std::span<const uint8_t> model) override;

    bool IsRunning() const { return isRunning_; }
    void SetRunning(bool value);
    bool GetDetailsEnabled() const;
    void SetDetailsEnabled(bool value);
    void AddDetails(engine::Node& node);
    void AddContents(engine::Node& node);
    void OnBarTap();
    const engine::Property<IntervalStatus>& IntervalStatusStream() const { return intervalStatusStream_; }

private:
    struct Metric {
        double total = 0, max = 0;
        int count = 0;
        std::string unit;
        bool showAvg = false, showMax = false, showFps = false;
    };
    void ToggleBar();
    void UpdateIntervalStatus(double elapsed);
    void RestartInterval();
    void ComposeLabel();

    bool isRunning_ = false;
    double now_ = 0, lastToggleTime_ = -1e9;  // seconds since the program started
    std::string gitShortHash_, tovikVersion_, modelCheckSum_;

    // The current interval.
    double intervalStart_ = 0;
    int renderCount_ = 0, processFramesBefore_ = 0;
    float renderTime_ = 0, renderIntervalMax_ = 0;  // seconds
    std::map<std::string, Metric, std::less<>> metrics_;

    std::string intervalStatus_;  // of the latest one that ended
    int finishedIntervals_ = 0;
    engine::Property<IntervalStatus> intervalStatusStream_;
};

}  // namespace RuntimeStatus
