// The drawer's page "Camera": what developers change in the pipeline while it runs.
#pragma once
#include "engine/objects/scene.h"
#include "game/tracking/global_options.h"

namespace engine {
class Button;
}
namespace Durazi {
class Dropdown;
}
namespace Lumora {
class CvDetectionManager;
}

namespace RuntimeDebugOption {

class DebugOptionPane final : public engine::Component {
public:
    engine::Ref<Durazi::Dropdown> fpsDropdown, cameraDropdown, frameResolutionDropdown;
    engine::Ref<engine::Button> toggleLatencyAuditorButton, toggleDetectionHudButton, toggleMachineViewButton,
        cyclePrimaryDetectorButton, reloadButton;
    engine::Ref<engine::Node> latencyAuditorPanel;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnEnable() override;

private:
    // Options of the drop-downs, by their place; any other one is the default.
    enum class FpsOptions { DEFAULT, FPS_60, FPS_30, FPS_15 };
    enum class FrameResolutionOptions { DEFAULT, RESOLUTION_1080P, RESOLUTION_720P, RESOLUTION_480P };
    void ChangeFps(FpsOptions option);
    void ChangeCamera(int option);
    void ChangeFrameResolution(FrameResolutionOptions option);
    void CyclePrimaryDetector();
    void Reload();

    int defaultFps_ = 0;
    Lumora::Resolution defaultFrameResolution_;
};

}  // namespace RuntimeDebugOption
