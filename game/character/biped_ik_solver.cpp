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
    for (const Effector* effector : {&head, &leftHand, &rightHand, &leftShoulder, &rightShoulder, &leftThigh,
                                     &rightThigh, &leftFoot, &rightFoot, &leftElbow, &rightElbow}) {
        if (!effector->target) continue;
        const vec3 wanted(toParent * engine::vec4(effector->target->WorldPosition(), 1));
        vec3& goal = goals_[effector];
        goal += (wanted - goal) * glide;
    }
}

// The model stands below the shoulders, as high as its hips have to be.
void BipedIKSolver::PlaceModel(const BodyRig& rig) {
    using enum BodyRig::Bone;
    engine::Node& model = GetNode();
    const vec3 shoulders = (goals_[&leftShoulder] + goals_[&rightShoulder]) / 2.f,
               thighs = (goals_[&leftThigh] + goals_[&rightThigh]) / 2.f;
    const float height = thighs.y - (rig.AtRest(LeftThigh).y + rig.AtRest(RightThigh).y) / 2;
    model.position = {shoulders.x, height, shoulders.z};

    // Who ducks sinks quickly and comes up again; only another way of standing changes the ground.
    if (!isFollowing_) ground_ = height;
    ground_ += (height - ground_) * Glide(height > ground_ ? 0.4f : 10.f);
    sunk_ = std::max(ground_ - height, 0.f);
}

vec3 BipedIKSolver::InModel(const Effector& effector) const {
    const engine::Node& model = GetNode();
    return glm::conjugate(model.LocalRotation()) * (goals_.at(&effector) - model.position);
}

void BipedIKSolver::StandOn(Stance& stance, const BodyRig& rig) {
    const engine::Node& model = GetNode();
    const float side = (model.LocalRotation() * vec3(1, 0, 0)).x, here = model.position.x * side;
    struct Foot {
        Footstep& step;
        const Effector& target;
        vec3 rest, &offset;
    };
    Foot feet[]{{leftStep_, leftFoot, rig.AtRest(BodyRig::LeftFoot), stance.leftFoot},
                {rightStep_, rightFoot, rig.AtRest(BodyRig::RightFoot), stance.rightFoot}};
    constexpr float longest = 3.5f, seconds = 0.24f, height = 2.5f;  // inches that a foot stays behind; of a step
    for (Foot& foot : feet) {
        Footstep& step = foot.step;
        const Footstep& other = &foot == feet ? rightStep_ : leftStep_;
        foot.offset =
            glm::mix(foot.offset, InModel(foot.target) - foot.rest, legMappingWeight * foot.target.positionWeight);
        const float home = here + foot.rest.x + foot.offset.x;
        if (!isFollowing_) step = {home, home, home, 1};
        if (step.passed >= 1 && std::abs(home - step.at) > longest && (other.passed >= 1 || other.passed > 0.6f))
            step = {step.at, home, step.at, 0};
        if (step.passed < 1) {
            step.passed = std::min(step.passed + float(engine::Frames().Delta()) / seconds, 1.f);
            step.to = home;
            step.at = glm::mix(step.from, step.to, glm::smoothstep(0.f, 1.f, step.passed));
        }
        foot.offset.x = step.at - here - foot.rest.x;
        foot.offset.y += sunk_ + height * std::sin(std::numbers::pi_v<float> * step.passed);
    }
    // The hips are between shoulders and feet; who ducks or leans pushes them back, and stands below the middle.
    const float behind = (stance.leftFoot.x + stance.rightFoot.x) / 2;
    const float back = (InModel(leftThigh).z + InModel(rightThigh).z) / 2 - rig.AtRest(BodyRig::LeftThigh).z;
    stance.hips += vec3(behind * 0.4f, -0.02f * behind * behind, back - 0.25f * sunk_);
    for (vec3* foot : {&stance.leftFoot, &stance.rightFoot}) foot->z += back * 0.6f;
}

void BipedIKSolver::Change(Stance& stance) {
    const BodyRig& rig = GetNode().Get<AvatarAnimator>()->Rig();
    FollowTargets();
    PlaceModel(rig);
    StandOn(stance, rig);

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
    isFollowing_ = true;
}

}  // namespace Durazi
