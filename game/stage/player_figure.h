// The player on the stage, moving as the camera sees them.
#pragma once
#include "game/bodypose/pose_controls.h"
#include "game/stage/figure.h"

namespace Durazi {

// Shapes the figure on its node. `videoFrameRect` stands where the camera's picture would be; its height shows 48
// inches of the player.
class PlayerFigure final : public Lumora::PlayerControlCore {
public:
    Ref<Figure> figure;
    float legLength = 1;  // share of the player's; a stage has its floor where it has it
    vec4 bodyColor{0.137f, 0.149f, 0.31f, 1}, limbColor{0.09f, 0.098f, 0.208f, 1};
    vec4 leftColor{0.18f, 0.882f, 1, 0}, rightColor{1, 0.31f, 0.604f, 0};  // of what shines
    void Fields(FieldList&) override;

private:
    bool UpdateOnPoseDetection(const Lumora::BodyPoseDetection& detection) override;
    // Inches from the chest, y up and z forwards. What was not seen hangs or stands as usual.
    using Joints = std::array<vec3, Lumora::BodyPose::nodeNumber>;
    Joints JointsOf(const Lumora::BodyPose& pose) const;
    void Shape(const Joints& joints, vec3 chest, float inch);
};

}  // namespace Durazi
