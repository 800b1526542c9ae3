// Says where and when a note of the lanes is to be hit.
#pragma once
#include "engine/animation/animator.h"

namespace Durazi {

// A ring that closes until the note's moment, and then fades while the note still counts.
class HitMark final : public engine::Component {
public:
    engine::Ref<engine::Animator> animator;  // the first of its states closes the ring, the second lets it fade

    void ShowBefore(float seconds);  // its moment; nothing is seen before it begins to close
    void ShowAfter(float seconds);
    float ClosingTime() const { return animator->states.at(0).clip->Length(); }

    void Fields(engine::FieldList& f) override { FIELDS(f, animator); }
};

}  // namespace Durazi
