#include "game/character/biped_ik_solver.h"

#include <glm/gtc/quaternion.hpp>
#include <numbers>

template struct engine::Registered<Durazi::BipedIKSolver>;

namespace Durazi {

using engine::quat, engine::vec3;

// The share of a way that something glides in this frame when it takes about so many seconds.
static float Glide(float seconds) {
    return 1 - std::exp(-float(engine::Frames().Delta()) / seconds);
}

void BipedIKSolver::OnCreate() {
    GetNode().Get<AvatarAnimator>()->IKPass.Add(*this, [this](Stance& stance) {
        if (leftShoulder.target && IsActiveAndEnabled()) Change(stance);
    });
}

// Detections come less often than pictures: what jumps between them has to look like moving.
void BipedIKSolver::FollowTargets() {
    const engine::mat4 toParent = glm::inverse(GetNode().Parent()->ToWorld());
    const float glide = isFollowing_ ? Glide(0.02f) : 1;
    for (Effector* effector : {&head, &leftHand, &rightHand, &leftShoulder, &rightShoulder, &leftThigh, &rightThigh,
                               &leftFoot, &rightFoot, &leftElbow, &rightElbow})
        if (effector->target) {
            const vec3 wanted(toParent * engine::vec4(effector->target->WorldPosition(), 1));
            effector->goal += (wanted - effector->goal) * glide;
        }
}

// The model stands below the shoulders, as high as its hips have to be.
void BipedIKSolver::PlaceModel(const BodyRig& rig) {
    using enum BodyRig::Bone;
    engine::Node& model = GetNode();
    const vec3 shoulders = (leftShoulder.goal + rightShoulder.goal) / 2.f,
               thighs = (leftThigh.goal + rightThigh.goal) / 2.f;
    const float height = thighs.y - (rig.AtRest(LeftThigh).y + rig.AtRest(RightThigh).y) / 2;
    model.position = {shoulders.x, height, shoulders.z};

    // Who ducks sinks quickly and comes up again; only another way of standing changes the ground.
    if (!isFollowing_) ground_ = height;
    ground_ += (height - ground_) * Glide(height > ground_ ? 0.4f : 10.f);
    sunk_ = std::max(ground_ - height, 0.f);
}

vec3 BipedIKSolver::InModel(const Effector& effector) const {
    const engine::Node& model = GetNode();
    return glm::conjugate(model.LocalRotation()) * (effector.goal - model.position);
}

// A foot stays where it is until the body has left it behind.
void BipedIKSolver::Footstep::Follow(float home, bool mayStep) {
    constexpr float longest = 3.5f, seconds = 0.24f;  // inches behind the body; of a step
    if (passed >= 1 && mayStep && std::abs(home - at) > longest) {
        from = at;
        passed = 0;
    }
    if (passed >= 1) return;
    passed = std::min(passed + float(engine::Frames().Delta()) / seconds, 1.f);
    at = glm::mix(from, home, glm::smoothstep(0.f, 1.f, passed));
}

void BipedIKSolver::PlaceFoot(Footstep& step, const Footstep& other, const Effector& target, vec3 atRest,
                              vec3& offset) {
    const engine::Node& model = GetNode();
    const float here = model.position.x * (model.LocalRotation() * vec3(1, 0, 0)).x;
    offset = glm::mix(offset, InModel(target) - atRest, legMappingWeight * target.positionWeight);
    const float home = here + atRest.x + offset.x;
    if (!isFollowing_) step = {home, home, 1};
    step.Follow(home, other.passed > 0.6f);
    constexpr float height = 2.5f;  // inches, of a step
    offset.x = step.at - here - atRest.x;
    offset.y += sunk_ + height * std::sin(std::numbers::pi_v<float> * step.passed);
}

// Between shoulders and feet. Who ducks or leans pushes them back, and stands below the middle of both.
void BipedIKSolver::PlaceHips(Stance& stance, const BodyRig& rig) const {
    const float aside = (stance.leftFoot.x + stance.rightFoot.x) / 2;
    const float back = (InModel(leftThigh).z + InModel(rightThigh).z) / 2 - rig.AtRest(BodyRig::LeftThigh).z;
    stance.hips += vec3(aside * 0.4f, -0.02f * aside * aside, back - 0.25f * sunk_);
    stance.leftFoot.z += back * 0.6f;
    stance.rightFoot.z += back * 0.6f;
}

void BipedIKSolver::Change(Stance& stance) {
    const BodyRig& rig = GetNode().Get<AvatarAnimator>()->Rig();
    FollowTargets();
    PlaceModel(rig);
    PlaceFoot(leftStep_, rightStep_, leftFoot, rig.AtRest(BodyRig::LeftFoot), stance.leftFoot);
    PlaceFoot(rightStep_, leftStep_, rightFoot, rig.AtRest(BodyRig::RightFoot), stance.rightFoot);
    PlaceHips(stance, rig);
    isFollowing_ = true;

    stance.leftHand = glm::mix(stance.leftHand, InModel(leftHand), leftHand.positionWeight);
    stance.rightHand = glm::mix(stance.rightHand, InModel(rightHand), rightHand.positionWeight);
    if (leftElbow.positionWeight > 0) stance.leftElbow = InModel(leftElbow);
    if (rightElbow.positionWeight > 0) stance.rightElbow = InModel(rightElbow);

    const vec3 left = InModel(leftShoulder), right = InModel(rightShoulder), shoulders = (left + right) / 2.f;
    stance.lean = glm::normalize(shoulders - rig.AtRest(BodyRig::Pelvis) - stance.hips);
    stance.tilt = std::clamp(glm::degrees(std::atan2(left.y - right.y, std::abs(right.x - left.x))), -20.f, 20.f);
    // The chest turns after the hands, the hips a little less.
    const float reach = std::clamp((stance.leftHand.x + stance.rightHand.x) / 2, -12.f, 12.f);
    stance.turn += engine::vec2(0.7f, 2) * reach;
    if (head.target) stance.look.x += std::clamp((InModel(head).x - shoulders.x) * 4, -35.f, 35.f);
}

}  // namespace Durazi
