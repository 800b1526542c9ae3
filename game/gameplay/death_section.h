// Asks a player without life whether to go on, and counts down to the end.
#pragma once
#include "engine/objects/scene.h"

namespace engine {
class Button;
class CanvasGroup;
class FeedbackSequence;
class Text;
}  // namespace engine

namespace Durazi {

class DieSectionController final : public engine::Component {
public:
    static constexpr int secondsForCountDown = 5;

    engine::Ref<engine::Text> continueMessage;
    engine::Ref<engine::Node> dieSectionRoot;
    engine::Ref<engine::CanvasGroup> continueSection;
    engine::Ref<engine::Button> continueButton;
    engine::Ref<engine::FeedbackSequence> presentFeedbacks, countDownTickFeedbacks, countDownFinishedFeedbacks,
        continueActionFeedbacks;

    engine::Task<> Present();
    engine::Task<> StartCountingDown();
    engine::Task<> ContinueButtonOnClick();
    void Reset();
    void UpdateContinueMessage();
    void HandleCountDownFinish();

    void Fields(engine::FieldList&) override;
    void OnCreate() override;

private:
    void StopCountingDown();

    int currentCount_ = secondsForCountDown;
    bool isCountingDown_ = false;
    unsigned presentation_ = 0;  // changes with whatever ends a count-down early
};

}  // namespace Durazi
