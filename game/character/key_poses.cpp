#include "game/character/key_poses.h"

#include "engine/animation/path.h"

template struct engine::Registered<Durazi::KeyPoses>;
template struct engine::Registered<Durazi::AvatarAnimator>;

namespace Durazi {

using engine::vec3;

void KeyPoses::Fields(engine::FieldList& f) {
    FIELDS(f, length, beat, bounce, keys);
}
void KeyPoses::Loaded() {
    if (keys.empty()) throw std::runtime_error("KeyPoses need at least one key");
    if (!std::ranges::is_sorted(keys, {}, &KeyPose::time) || keys.back().time >= length)
        throw std::runtime_error("the times of KeyPoses ascend and stay below their length");
}

Stance KeyPoses::At(double seconds) const {
    const auto time = float(std::fmod(seconds, double(length)));
    const size_t count = keys.size();
    const size_t next = size_t(std::ranges::upper_bound(keys, time, {}, &KeyPose::time) - keys.begin());
    const size_t now = next + count - 1;  // the key before this time; counted on, so that all have neighbours
    const auto key = [&](size_t i) -> const KeyPose& { return keys[(i + count) % count]; };
    const auto between = [&](float from, float to) { return to > from ? to - from : to - from + length; };
    const vec3 gaps(between(key(now - 1).time, key(now).time), between(key(now).time, key(now + 1).time),
                    between(key(now + 1).time, key(now + 2).time));
    const float since = time - key(now).time, part = (since < 0 ? since + length : since) / gaps[1];
    const auto bend = [&](auto field) {
        return engine::CalmBend(key(now - 1).*field, key(now).*field, key(now + 1).*field, key(now + 2).*field, gaps,
                                part);
    };
    Stance stance;
    for (auto field :
         {&Stance::hips, &Stance::lean, &Stance::leftHand, &Stance::rightHand, &Stance::leftFoot, &Stance::rightFoot})
        stance.*field = bend(field);
    for (auto field : {&Stance::turn, &Stance::look}) stance.*field = bend(field);
    stance.tilt = glm::mix(key(now).tilt, key(now + 1).tilt, part * part * (3 - 2 * part));
    const float sinceBeat = time / beat - std::floor(time / beat);
    stance.hips.y -= bounce * (1 - 4 * (sinceBeat - 0.5f) * (sinceBeat - 0.5f));
    return stance;
}

void AvatarAnimator::Fields(engine::FieldList& f) {
    FIELDS(f, Optional(keyPoses));
}
void AvatarAnimator::OnCreate() {
    rig_ = BodyRig(GetNode());
}
void AvatarAnimator::Play(engine::Asset<KeyPoses> poses) {
    keyPoses = std::move(poses);
    startTime_ = engine::Frames().Time();
}
void AvatarAnimator::OnLateUpdate() {
    Stance stance = keyPoses ? keyPoses->At(engine::Frames().Time() - startTime_) : Stance();
    IKPass.Raise(stance);
    rig_.Take(stance);
}

}  // namespace Durazi
