#include "game/bodypose/pose_overlay.h"

#include <glm/geometric.hpp>

#include "engine/graphics/mesh.h"

template struct engine::Registered<Lumora::PoseOverlay>;

namespace Lumora {

void PoseOverlay::Fields(engine::FieldList& f) {
    Graphic::Fields(f);
    FIELDS(f, bodyDetector, picture, playerColors, thickness);
}

void PoseOverlay::OnStart() {
    bodyDetector->captureBodyPoseDetection.Add(
        *this, [this](const BodyPoseDetectionPointer& detection) { detection_ = detection; });
}

const engine::Material& PoseOverlay::UsualMaterial() const {
    static const engine::Material& material = engine::InterfaceMaterial("Shape");
    return material;
}

void PoseOverlay::Populate(engine::Mesh& mesh) {
    if (!detection_ || playerColors.empty()) return;
    const engine::Rect area = picture->GetNode().Area();
    auto place = [&](const PoseNode& node) {  // y grows downwards in poses
        const engine::vec2 share = node.ToVector2() / detection_->frameSize;
        return area.min + engine::vec2(share.x, 1 - share.y) * area.Size();
    };
    // A bar with round ends; a dot when both ends are the same.
    auto addBar = [&](engine::vec2 from, engine::vec2 to, float width, engine::Color32 barColor) {
        const float length = glm::length(to - from);
        const engine::vec2 along = length > 0 ? (to - from) / length * width : engine::vec2(width, 0);
        const engine::vec2 across(-along.y, along.x);
        engine::AddShape(mesh, engine::vec3(from - (along + across) / 2.f, 0), engine::vec3(to - from + along, 0),
                         engine::vec3(across, 0), {.radii = engine::vec4(width / 2)}, barColor);
    };

    for (int i = 0; i < detection_->NumOfPlayers(); ++i) {
        const PlayerPose* player = detection_->GetPlayerPose(i);
        if (!player) continue;
        const engine::Color32 playerColor =
            engine::ToColor32(playerColors[std::min(size_t(i), playerColors.size() - 1)] * color);
        // The face is the player's own: it gets no lines.
        for (auto& limb : std::span(BodyPoseConfig::limbs).first(BodyPoseConfig::measuredLimbs - 1)) {
            const PoseNode &first = player->bodyPose.GetNode(limb.first),
                           &second = player->bodyPose.GetNode(limb.second);
            if (!first.isDetected || !second.isDetected) continue;
            addBar(place(first), place(second), thickness * area.Size().y, playerColor);
        }
        for (int index = BodyPose::Chest; index <= BodyPose::LeftAnkle; ++index) {
            const PoseNode& node = player->bodyPose.GetNode(index);
            if (node.isDetected)
                addBar(place(node), place(node), 1.6f * thickness * area.Size().y, engine::ToColor32(color));
        }
    }
}

}  // namespace Lumora
