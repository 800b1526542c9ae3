// Small animations that code awaits.
#pragma once
#include "engine/animation/feedback.h"
#include "engine/animation/tween.h"

namespace engine {
class CanvasGroup;
class Text;
}  // namespace engine

namespace Durazi {

namespace FeedbackPlayExtension {
inline engine::Task<> PlayFeedbacksAsync(engine::FeedbackSequence& feedbacks) {
    return feedbacks.Play();
}
}  // namespace FeedbackPlayExtension

namespace AnimationUtils {

// Count from one number to the other, each shown as the converter writes it.
engine::Tween DOTextInt(engine::Text& text, int initialValue, int finalValue, float duration,
                        std::function<std::string(int)> convertor);
engine::Tween DOTextFloat(engine::Text& text, float initialValue, float finalValue, float duration,
                          std::function<std::string(float)> convertor);

// Fade a hint in, or out and away. Text and background may be absent. Cancelled, they stay as they are.
engine::Task<> ShowHintMessage(engine::Ref<engine::Text> text, engine::Ref<engine::CanvasGroup> background,
                               bool instantly, engine::CancelToken token, float aDuration);
engine::Task<> HideHintMessage(engine::Ref<engine::Text> text, engine::Ref<engine::CanvasGroup> background,
                               bool instantly, engine::CancelToken token, float aDuration);

engine::Tween SwipeAnimation(engine::Node& obj);  // grows to its full width

}  // namespace AnimationUtils

// Lets a graphic fade between two alphas, to and fro.
class BlinkingAnimator final : public engine::Component {
public:
    float startAlpha = 1, endAlpha = 0;
    float duration = 1;                   // seconds from one to the other
    engine::Ref<engine::Graphic> target;  // none: the one on its own node
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnEnable() override { ResetStartTime(); }
    void OnUpdate() override;

    void SetDuration(float seconds);  // begins anew
    void ResetStartTime();
    void SetAlpha(float alpha);

private:
    double startTime_ = 0;
};

}  // namespace Durazi
