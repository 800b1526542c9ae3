// Straightens a fisheye picture on the screen, to try out what a camera could do by itself.
#pragma once
#include "engine/ui/image.h"
#include "game/tracking/camera/fisheye_camera.h"

namespace Lumora::Dewarp {

// Paints the raw image on its node by its own projection.
class DewarpPreviewUI final : public engine::Component, public FisheyeProjection {
public:
    bool dewarpEnable = true;  // otherwise it shows the picture as it is
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnLateUpdate() override;

    void SetTexture(engine::Asset<engine::Texture> texture);  // null: it shows nothing

private:
    engine::RawImage& GetImage() const { return *GetNode().Get<engine::RawImage>(); }
    std::shared_ptr<engine::Material> material_;
};

// One view of the camera's picture, with its angles in words.
class SimulationWindow final : public engine::Component, public FisheyeProjection {
public:
    static constexpr int callOrder = -1;  // before its previews

    engine::Asset<engine::Texture> texture;
    std::vector<engine::Ref<DewarpPreviewUI>> dewarpPreviews;
    engine::Ref<engine::Text> fovText, pitchText, yawText;
    void Fields(engine::FieldList&) override;
    void OnStart() override;
    void OnLateUpdate() override;
};

}  // namespace Lumora::Dewarp
