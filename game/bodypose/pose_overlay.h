// Draws the players' skeletons over the camera's picture.
#pragma once
#include "engine/ui/image.h"
#include "game/bodypose/body_pose_detection_manager.h"

namespace Lumora {

class PoseOverlay final : public engine::Graphic {
public:
    PoseOverlay() { raycastTarget = false; }
    void Fields(engine::FieldList&) override;
    void OnStart() override;
    void Populate(engine::Mesh& mesh) override;
    const engine::Material& UsualMaterial() const override;

    engine::Ref<BodyPoseDetectionManager> bodyDetector;
    engine::Ref<engine::RawImage> picture;   // where the camera's picture is shown, beside this node
    std::vector<engine::vec4> playerColors;  // the last one for all further players
    float thickness = 0.015f;                // of a limb, in heights of the picture

private:
    BodyPoseDetectionPointer detection_;
};

}  // namespace Lumora
