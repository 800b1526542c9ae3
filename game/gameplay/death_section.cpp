#include "game/gameplay/death_section.h"

#include "engine/animation/feedback.h"
#include "engine/ui/button.h"
#include "engine/ui/canvas.h"
#include "engine/ui/text.h"

template struct engine::Registered<Durazi::DieSectionController>;

namespace Durazi {

void DieSectionController::Fields(engine::FieldList& f) {
    FIELDS(f, continueMessage, dieSectionRoot, continueSection, continueButton, presentFeedbacks,
           countDownTickFeedbacks, countDownFinishedFeedbacks, continueActionFeedbacks);
}
void DieSectionController::OnCreate() {
    continueButton->clicked.Add(*this, [this] { ContinueButtonOnClick().Forget(); });
}

void DieSectionController::StopCountingDown() {
    ++presentation_;
    isCountingDown_ = false;
}
void DieSectionController::Reset() {
    StopCountingDown();
    continueSection->alpha = 0;
    currentCount_ = secondsForCountDown;
    dieSectionRoot->SetActive(false);
    UpdateContinueMessage();
}
void DieSectionController::UpdateContinueMessage() {
    continueMessage->text = isCountingDown_ ? engine::Format("Continue? {0}", currentCount_) : "Continue?";
}

engine::Task<> DieSectionController::Present() {
    Reset();
    const unsigned presentation = presentation_;
    dieSectionRoot->SetActive(true);
    co_await presentFeedbacks->Play();
    if (presentation == presentation_) co_await StartCountingDown();
}

engine::Task<> DieSectionController::StartCountingDown() {
    StopCountingDown();
    const unsigned presentation = presentation_;
    isCountingDown_ = true;
    for (currentCount_ = secondsForCountDown;; --currentCount_) {
        countDownTickFeedbacks->Play().Forget();
        UpdateContinueMessage();
        if (currentCount_ <= 0) break;
        co_await engine::Seconds(1);
        if (presentation != presentation_) co_return;
    }
    co_await engine::Seconds(0.2f);
    if (presentation != presentation_) co_return;
    isCountingDown_ = false;
    HandleCountDownFinish();
}
void DieSectionController::HandleCountDownFinish() {
    countDownFinishedFeedbacks->Play().Forget();
}

engine::Task<> DieSectionController::ContinueButtonOnClick() {
    StopCountingDown();
    const unsigned presentation = presentation_;
    co_await continueActionFeedbacks->Play();
    if (presentation == presentation_) dieSectionRoot->SetActive(false);
}

}  // namespace Durazi
