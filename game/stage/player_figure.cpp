#include "game/stage/player_figure.h"

#include "game/bodypose/pose_post_processors.h"

template struct engine::Registered<Durazi::PlayerFigure>;

namespace Durazi {

using enum Lumora::BodyPose::NodeIndex;

void PlayerFigure::Fields(FieldList& f) {
    PlayerControlCore::Fields(f);
    FIELDS(f, figure, legLength, bodyColor, limbColor, leftColor, rightColor);
}

bool PlayerFigure::UpdateOnPoseDetection(const Lumora::BodyPoseDetection& detection) {
    const Lumora::PlayerPose* player = detection.GetPlayerPose(playerIndex);
    if (auto* smoothed = dynamic_cast<const SmoothedPoseDetection*>(&detection))
        player = smoothed->GetSmoothedPlayerPose(playerIndex);
    if (!player || player->bodyPose.PixelsPerInch() == 0) return false;
    const Lumora::PoseNode& chest = player->bodyPose.GetNode(Chest);
    if (!chest.isDetected) return false;

    constexpr float frameHeightInInches = 48;
    const vec3 place(vec2(FrameToWorld(chest.ToVector2(), detection)), videoFrameRect->WorldPosition().z);
    Shape(JointsOf(player->bodyPose), figure->GetNode().WorldToLocal(place),
          videoFrameRect->Area().Size().y / frameHeightInInches);
    return true;
}

PlayerFigure::Joints PlayerFigure::JointsOf(const Lumora::BodyPose& pose) const {
    // How somebody stands of whom only this much is seen: each joint hangs on another one.
    struct Usual {
        int node, parent;
        vec3 way;  // inches
    };
    static constexpr Usual usual[]{{Chest, Chest, {0, 0, 0}},
                                   {Nose, Chest, {0, 9, 1}},
                                   {RightShoulder, Chest, {-6.5f, 0, 0}},
                                   {LeftShoulder, Chest, {6.5f, 0, 0}},
                                   {RightElbow, RightShoulder, {-2, -11, 2}},
                                   {LeftElbow, LeftShoulder, {2, -11, 2}},
                                   {RightWrist, RightElbow, {0, -9, 5}},
                                   {LeftWrist, LeftElbow, {0, -9, 5}},
                                   {RightHip, Chest, {-4, -19, 0}},
                                   {LeftHip, Chest, {4, -19, 0}},
                                   {RightKnee, RightHip, {-3, -14, 0}},
                                   {LeftKnee, LeftHip, {3, -14, 0}},
                                   {RightAnkle, RightKnee, {-2, -14, -1}},
                                   {LeftAnkle, LeftKnee, {2, -14, -1}}};
    Joints joints{};
    const vec2 chest = pose.GetNode(Chest).ToVector2();
    for (auto& [node, parent, way] : usual) {
        vec3& joint = joints[size_t(node)] = joints[size_t(parent)] + way;
        const Lumora::PoseNode& seen = pose.GetNode(node);
        if (!seen.isDetected) continue;
        const vec2 inches = (seen.ToVector2() - chest) / pose.PixelsPerInch();
        joint.x = inches.x;
        joint.y = -inches.y;
    }
    for (auto [hip, leg] : {std::pair(RightHip, std::array{RightKnee, RightAnkle}), {LeftHip, {LeftKnee, LeftAnkle}}})
        for (auto node : leg) {
            const float top = joints[hip].y;
            joints[node].y = top + (joints[node].y - top) * legLength;
        }
    return joints;
}

void PlayerFigure::Shape(const Joints& joints, vec3 chest, float inch) {
    figure->limbs.clear();
    auto add = [&](vec3 from, vec3 to, float startRadius, float endRadius, const vec4& color) {
        figure->limbs.push_back({chest + from * inch, chest + to * inch, startRadius * inch, endRadius * inch, color});
    };
    auto joint = [&](int node) { return joints[size_t(node)]; };
    auto mix = [](vec3 a, vec3 b, float part) { return a + (b - a) * part; };
    const vec3 hips = (joint(RightHip) + joint(LeftHip)) / 2.f, up = joint(Chest) - hips;
    const vec3 waist = hips + up * 0.4f, ribs = hips + up * 0.85f, head = joint(Nose);
    const vec3 neck = joint(Chest) + (head - joint(Chest)) * 0.3f;

    add(mix(joint(RightHip), hips, 0.4f), mix(joint(LeftHip), hips, 0.4f), 3.4f, 3.4f, bodyColor);
    add(hips, waist, 3.9f, 3.5f, bodyColor);
    add(waist, ribs, 3.5f, 5, bodyColor);
    add(joint(RightShoulder), joint(LeftShoulder), 2.7f, 2.7f, bodyColor);
    add(ribs, neck, 3, 1.8f, bodyColor);
    add(neck, head, 1.9f, 2, bodyColor);
    add(head, head + vec3(0, 2, 0), 3.4f, 3.6f, bodyColor);

    struct Side {
        int shoulder, elbow, wrist, hip, knee, ankle;
        vec4 color;
    };
    for (auto& side : {Side{RightShoulder, RightElbow, RightWrist, RightHip, RightKnee, RightAnkle, leftColor},
                       Side{LeftShoulder, LeftElbow, LeftWrist, LeftHip, LeftKnee, LeftAnkle, rightColor}}) {
        const vec3 elbow = joint(side.elbow), wrist = joint(side.wrist), ankle = joint(side.ankle);
        const vec3 foot(0, -0.8f, 4.7f);
        add(joint(side.shoulder), elbow, 2.2f, 1.7f, bodyColor);
        add(elbow, wrist, 1.7f, 1.3f, limbColor);
        add(wrist, wrist + (wrist - elbow) * 0.2f, 1.5f, 1.6f, side.color);
        add(mix(joint(side.hip), hips, 0.25f), joint(side.knee), 3.1f, 2.2f, limbColor);
        add(joint(side.knee), ankle, 2.2f, 1.4f, limbColor);
        add(ankle, ankle + foot, 1.7f, 1.5f, bodyColor);
        add(ankle - vec3(0, 1.7f, 0), ankle + foot - vec3(0, 1.2f, 0), 1.1f, 0.9f, side.color);
    }
}

}  // namespace Durazi
