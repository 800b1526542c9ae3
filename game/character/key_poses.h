// Movements made of a few stances, and the component that moves a person by them.
#pragma once
#include "engine/objects/library.h"
#include "game/character/body_rig.h"

namespace Durazi {

struct KeyPose : Stance {
    float time = 0;  // seconds
    void Fields(engine::FieldList& f) {
        FIELDS(f, time);
        Stance::Fields(f);
    }
};

class KeyPoses final : public engine::Object {
public:
    float length = 8;           // seconds; then it begins again
    float beat = 0.5f;          // seconds
    float bounce = 0;           // how many inches the hips sink between two beats
    std::vector<KeyPose> keys;  // ascending by time; the first one follows the last

    Stance At(double time) const;
    void Fields(engine::FieldList&) override;
    void Loaded() override;
};

// On the node of a model.
class AvatarAnimator final : public engine::Component {
public:
    engine::Asset<KeyPoses> keyPoses;  // none: stands still
    engine::Event<Stance&> IKPass;     // changes the stance before the bones take it

    void Play(engine::Asset<KeyPoses> poses);  // from the beginning
    const BodyRig& Rig() const { return rig_; }

    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnLateUpdate() override;

private:
    BodyRig rig_;
    double startTime_ = 0;
};

}  // namespace Durazi
