// tools/dewarp_simulation: finds the view in which everybody is seen. Clicks mark them in the picture.
#pragma once
#include "game/devtools/tools/dewarp_preview.h"

namespace Lumora {

class HalixCamera;

class DewarpSimulationController final : public engine::Component {
public:
    engine::Ref<Dewarp::SimulationWindow> simulationWindow;        // the developer steers it
    engine::Ref<Dewarp::SimulationWindow> resultSimulationWindow;  // what was found
    engine::Ref<engine::RawImage> cameraPreview;                   // the camera's own straight picture
    engine::Ref<engine::Node> controlRect, anchorGroup;            // over the steered picture, both of its size
    engine::Ref<engine::Node> centerAnchor;                        // marks the middle of the anchors
    engine::Ref<engine::Node> hint;                                // is seen without a camera
    engine::Asset<engine::Node> anchorPrefab;
    int frameWidth = 1280, frameHeight = 720;
    void Fields(engine::FieldList&) override;
    void OnStart() override;
    void OnUpdate() override;

private:
    void ShowMode();
    engine::Task<bool> StartCamera(int width, int height);
    bool HandlePointer();  // false: it was pressed elsewhere
    void HandleKeys();
    engine::vec2 FramePoint(const engine::Node& anchor) const;
    engine::vec3 RayThrough(const engine::Node& anchor) const;
    void PerformDynamicDewarp();
    float CalculateMinimumFov(float targetPitch, float targetYaw) const;

    std::vector<engine::Ref<engine::Node>> anchors_;
    std::unique_ptr<HalixCamera> halixCamera_;
    bool showSimulate_ = true;  // the raw picture, straightened here; otherwise the camera does it
    bool shouldClearAnchor_ = false;
};

}  // namespace Lumora
