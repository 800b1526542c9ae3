/*
 * Animates UI elements in two ways: tweens and fades that the caller gets back as a Tween or a
 * Task, and a component that works out its alpha from the clock on each update. Showing and hiding
 * a hint share one coroutine, whose ending depends on the alpha it fades to. The blinking keeps no
 * progress of its own, only the time at which it began.
 */
#include "game/core/animation_utils.h"

#include "engine/ui/canvas.h"
#include "engine/ui/text.h"

template struct engine::Registered<Durazi::BlinkingAnimator>;

namespace Durazi {

using namespace engine;

Tween AnimationUtils::DOTextInt(Text& text, int initialValue, int finalValue, float duration,
                                std::function<std::string(int)> convertor) {
    // The text is held by reference, while the numbers and the converter are copied, because the
    // tween goes on after this function has returned.
    return Animate(text, duration, [&text, initialValue, finalValue, convertor](float part) {
        // Mixed as doubles, since a float cannot hold every int above 16,777,216. Rounding gives
        // the nearest number: from 0 to 10, a part of 0.26 makes 2.6 and shows 3.
        text.text = convertor(int(std::lround(glm::mix(double(initialValue), double(finalValue), double(part)))));
    });
}
Tween AnimationUtils::DOTextFloat(Text& text, float initialValue, float finalValue, float duration,
                                  std::function<std::string(float)> convertor) {
    return Animate(text, duration, [&text, initialValue, finalValue, convertor](float part) {
        text.text = convertor(glm::mix(initialValue, finalValue, part));
    });
}

static Task<> FadeHint(const Owner&, Ref<Text> text, Ref<CanvasGroup> background, float alpha, float duration,
                       CancelToken token) {
    // Starts from the present alpha, so a hint that is hidden while still fading in goes on from
    // there without a jump.
    if (text) TweenTo(*text, text->color.a, alpha, duration).Until(token);
    if (background) TweenTo(*background, background->alpha, alpha, duration).Until(token);
    // The tweens themselves are not awaited. This wait of the same length keeps the nodes active
    // until the fade out has been seen.
    co_await Cancellable(Seconds(duration), token);
    if (alpha > 0) co_return;
    if (text) text->GetNode().SetActive(false);
    if (background) background->GetNode().SetActive(false);
}
Task<> AnimationUtils::ShowHintMessage(Ref<Text> text, Ref<CanvasGroup> background, bool instantly, CancelToken token,
                                       float aDuration) {
    // Hiding ends by switching the nodes off, so they must be on again before the fade in can
    // show.
    if (text) text->GetNode().SetActive(true);
    if (background) background->GetNode().SetActive(true);
    return FadeHint(Program(), text, background, 1, instantly ? 0 : aDuration, std::move(token));
}
Task<> AnimationUtils::HideHintMessage(Ref<Text> text, Ref<CanvasGroup> background, bool instantly, CancelToken token,
                                       float aDuration) {
    return FadeHint(Program(), text, background, 0, instantly ? 0 : aDuration, std::move(token));
}

Tween AnimationUtils::SwipeAnimation(Node& obj) {
    RewindTweens(obj);
    obj.scale.x = 0;
    return TweenTo(obj, obj.scale.x, 1, 0.5f);
}

void BlinkingAnimator::Fields(FieldList& f) {
    FIELDS(f, startAlpha, endAlpha, duration, Optional(target));
}
void BlinkingAnimator::OnCreate() {
    if (!target) target = GetNode().Get<Graphic>();
}
void BlinkingAnimator::OnUpdate() {
    // One blink, there and back, takes twice the duration. With a duration of 1 and alphas 1 and
    // 0, 0.5 s gives alpha 0.5, 1 s gives 0, 1.5 s gives 0.5 again.
    double passed = std::fmod(Frames().Time() - startTime_, 2.0 * duration);
    float away = float(std::abs(passed - duration) / duration);  // 1 at the start, 0 in the middle
    SetAlpha(endAlpha + (startAlpha - endAlpha) * std::clamp(away, 0.f, 1.f));
}
void BlinkingAnimator::SetDuration(float seconds) {
    duration = seconds;
    // The place within a blink depends on the duration, so a new one with the old start time would
    // make the alpha jump.
    ResetStartTime();
}
void BlinkingAnimator::ResetStartTime() {
    startTime_ = Frames().Time();
}
void BlinkingAnimator::SetAlpha(float alpha) {
    target->color.a = alpha;
}

}  // namespace Durazi
