// Counts a number on a text from what it shows to a new value.
#pragma once
#include "engine/animation/easing.h"
#include "engine/objects/scene.h"
#include "game/core/number_marks.h"

namespace engine {
class Text;
}

namespace Durazi {

// What one of several equal steps adds to a count. They differ by one at most, and all of them make exactly the total.
int ShareOfStep(int total, int step, int steps);

// Its numbers look the same in every language.
class NumberCounterAnimation final : public engine::Component {
public:
    engine::Ref<engine::Text> numberText;  // none: the one beside it
    std::string formatString = "{0:N0}";
    float animationDuration = 1, delayStart = 0;  // seconds
    engine::Curve curve;                          // progress over time; it never leads beyond both ends
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    engine::Event<> OnAnimationPlay;  // the counting begins
    void SetInitialValue(float value);
    engine::Task<> PlayAnimationAsync(float finalValue, float duration);
    void PlayAnimation(float finalValue) { PlayAnimationAsync(finalValue, animationDuration).Forget(); }

private:
    void Show(float value);
    float initialValue_ = 0;
};

}  // namespace Durazi
