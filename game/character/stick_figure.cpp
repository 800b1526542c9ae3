#include "game/character/stick_figure.h"

#include "engine/graphics/renderer.h"
#include "engine/graphics/spline.h"
#include "game/playerdata/records/player_preference.h"
#include "game/tracking/detector_world.h"

template struct engine::Registered<Durazi::StickManController>;
template struct engine::Registered<Durazi::HandNodePositionController>;
template struct engine::Registered<Durazi::PoseSplineConnector>;

namespace Durazi {

using engine::vec2, engine::vec3;

void StickManController::Fields(engine::FieldList& f) {
    FIELDS(f, leftForearmLine, leftArmLine, rightForearmLine, rightArmLine, shoulderLine, leftBodyLine, rightBodyLine,
           headLine, forGameplay, forPreview);
}

void StickManController::InitializeForGameplay(GameModeType gameModeType, int stickFigureConfig) {
    isInGameplay_ = true;
    gameModeType_ = gameModeType;
    UpdateStickFigureConfig(stickFigureConfig);
}
void StickManController::InitializeForPreview(GameModeType gameModeType,
                                              const engine::Property<int>* stickFigureConfig) {
    isInGameplay_ = false;
    gameModeType_ = gameModeType;
    if (stickFigureConfig)
        ForEach(*this, stickFigureConfig->Values(), [this](int value) { UpdateStickFigureConfig(value); }).Forget();
}
void StickManController::UpdateStickFigureConfig(int stickFigureConfig) {
    if (gameModeType_ != GameModeType::Slash && gameModeType_ != GameModeType::Catch)
        throw std::out_of_range("gameModeType");
    GetNode().SetActive(stickFigureConfig == int(PlayerPreference::SlashStickFigureConfig::Simple));
}

void StickManController::OnLateUpdate() {
    const Anchors& at = isInGameplay_ ? forGameplay : forPreview;
    const auto draw = [](engine::LineRenderer& line, vec3 from, vec3 to) {
        const engine::Node& node = line.GetNode();
        line.points = {node.WorldToLocal(from), node.WorldToLocal(to)};
    };
    const auto connect = [&](engine::LineRenderer& line, const engine::Ref<engine::Node>& from,
                             const engine::Ref<engine::Node>& to) {
        draw(line, from->WorldPosition(), to->WorldPosition());
    };
    connect(*leftForearmLine, at.leftElbow, at.leftWrist);
    connect(*rightForearmLine, at.rightElbow, at.rightWrist);
    connect(*leftArmLine, at.leftShoulder, at.leftElbow);
    connect(*rightArmLine, at.rightShoulder, at.rightElbow);
    connect(*leftBodyLine, at.leftShoulder, at.leftThigh);
    connect(*rightBodyLine, at.rightShoulder, at.rightThigh);
    connect(*shoulderLine, at.leftShoulder, at.rightShoulder);

    const vec3 left = at.leftShoulder->WorldPosition(), right = at.rightShoulder->WorldPosition();
    const float width = 0.15f * (glm::distance(right, at.rightThigh->WorldPosition()) +
                                 glm::distance(left, at.leftThigh->WorldPosition()));
    const vec3 shoulders = (left + right) / 2.f, neck = at.nose->WorldPosition() - shoulders;
    const vec3 up = neck / (glm::length(neck) + 1e-9f), chin = shoulders + up * (0.4f * width);
    headLine->startWidth = headLine->endWidth = width;
    draw(*headLine, chin, chin + up * width);
}

void HandNodePositionController::Fields(engine::FieldList& f) {
    FIELDS(f, elbowNode, wristNode, extendRate);
}
void HandNodePositionController::OnLateUpdate() {
    GetNode().SetWorldPosition(elbowNode->WorldPosition() * (1 - extendRate) + wristNode->WorldPosition() * extendRate);
}

void PoseSplineConnector::Fields(engine::FieldList& f) {
    PlayerControlCore::Fields(f);
    FIELDS(f, nodeConfigs, spline);
}
bool PoseSplineConnector::UpdateOnPoseDetection(const Lumora::BodyPoseDetection& detection) {
    const Lumora::BodyPose* pose = GetPose(detection);
    if (!pose || pose->PixelsPerInch() == 0) return false;
    spline->points.clear();
    for (auto& config : nodeConfigs) {
        const vec2 point = config.composedPoint.GetPoint(*pose);
        if (point == vec2(0)) continue;
        spline->points.push_back(
            {Lumora::DetectorGameWorldUtils::VideoFrameSpaceToWorldSpace(*videoFrameRect, point, detection.frameSize),
             config.color, config.size});
    }
    return true;
}

}  // namespace Durazi
