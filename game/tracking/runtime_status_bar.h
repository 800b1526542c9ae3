// The developer's status bar, as those see it who have something to show there.
#pragma once
#include <atomic>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace Lumora {

// Main thread.
class RuntimeStatusBar {
public:
    static inline RuntimeStatusBar* instance = nullptr;    // null while there is no bar
    static inline std::atomic<int> processFrameCount = 0;  // since the program started; any thread
    virtual ~RuntimeStatusBar() = default;

    virtual void AddMetricSample(std::string_view key, double value, std::string_view unit, bool showAvg, bool showMax,
                                 bool showFps) = 0;
    virtual void SetModelBytes(std::span<const uint8_t> model) = 0;  // shown as a short checksum

    std::string poseDetectionStatus, cameraDeviceStatus, pipelineStatus, extraStatus;
};

}  // namespace Lumora
