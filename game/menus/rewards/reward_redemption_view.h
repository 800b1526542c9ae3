// What all full-screen presentations of a reward share: they play their animation while the account redeems the
// reward, then wait for the player or close by themselves, and tell their caller how it went.
//     auto result = co_await Instantiate(*presentation, manager->GetNode()).PresentWithManager(manager);
#pragma once
#include "engine/async/combine.h"
#include "game/playerdata/records/reward_journey.h"
#include "game/shell/view.h"

namespace engine {
class Button;
}

namespace Durazi {

class RewardDefinition;

// The parts of a presentation that designers arrange. It lies beside the view.
class RewardRedemptionViewConfig final : public engine::Component {
public:
    engine::Ref<engine::Canvas> canvas;
    engine::Ref<engine::FeedbackSequence> entryAnimator;       // backwards when it leaves
    engine::Ref<engine::FeedbackSequence> backgroundAnimator;  // when another page covers it
    engine::Ref<engine::FeedbackSequence> readyAnimator;       // shows the next button
    engine::Ref<engine::Button> nextButton;
    bool disableCanvasOnBackground = true;
    void Fields(engine::FieldList&) override;
};

class RewardRedemptionViewBase : public View {
public:
    enum class RedemptionResult { Success, Failure, NotEnoughGems };
    static constexpr double defaultTimeScale = 1, speedUpTimeScale = 2;

    // End when the presentation has left. One that the stack refuses, or whose animation fails, is a Failure.
    engine::Task<RedemptionResult> PresentWithManager(engine::Ref<ViewManager> manager);
    engine::Task<RedemptionResult> PresentReplacementWithManager(engine::Ref<ViewManager> manager);
    bool SkipPoppingAtDismiss = false;  // the caller takes it off the stack

    virtual bool CanHandle(RewardIdentifier) const { return false; }
    // For a reward of a road: one block of a journey.
    virtual void Initialize(const RoadReward&, const RewardDefinition&, const RewardJourneyConfigs&,
                            RewardJourneyData::JourneyType, int /*index*/) {}

    ViewIdentifier Identifier() const override { return ViewIdentifier::RewardRedemption; }
    ControlConfig Controls() const override { return ControlConfig::None; }
    Durazi::AudioChannelIndexer AudioChannelIndexer() override { return channelIndexer; }
    Responder* KeyResponder() override;
    void SetViewCamera(engine::Ref<engine::Camera> camera) override;
    void SetViewOrder(int order) override;

    engine::Task<> Present(bool animate) override;
    engine::Task<> Dismiss(bool animate) override;
    engine::Task<> EnterBackground(ViewIdentifier child, bool animate) override;
    engine::Task<> EnterForeground(ViewIdentifier child, bool animate) override;
    float PresentDuration() const override;
    float DismissDuration() const override;
    float BackgroundDuration() const override;
    float ForegroundDuration() const override { return BackgroundDuration(); }
    void ViewDidBecomeTopView(bool afterPush) override;

    void OnCreate() override;
    void OnUpdate() override;
    void OnDisable() override;

protected:
    virtual bool SkipReadyAnimator() const { return false; }  // closes as soon as the animation has ended
    // Plays the presentation and redeems the reward. What it throws is a Failure.
    virtual engine::Task<RedemptionResult> RunAnimator() = 0;
    virtual engine::Task<> DismissAnimator() = 0;

    // Around long animations: they run twice as fast while the player touches the screen.
    void SetEnableSpeedUp(bool enable);

    // Ends with the host's result when all have ended; at once when the host fails.
    template <class T>
    engine::Task<T> WhenAll(engine::Task<T> host, std::vector<engine::Task<>> others) {
        T result = co_await host;
        co_await engine::WhenAll(std::move(others));
        co_return result;
    }

    // 0 once its own music plays, 1 before.
    const std::shared_ptr<engine::Property<int>> channelIndexer = std::make_shared<engine::Property<int>>(1);

private:
    class CustomKeyResponder;

    void HandleNextButton() { DismissAndCleanUp().Forget(); }
    engine::Task<> WatchArrival(engine::Task<> arrival);
    engine::Task<> RunRedemptionFlow();
    engine::Task<> DismissAndCleanUp();
    void RefreshSpeed();

    engine::Ref<RewardRedemptionViewConfig> config_;
    bool redemptionFlowRun_ = false, readyAnimatorRun_ = false, isClosing_ = false;
    bool dismissing_ = false, enableSpeedUp_ = false, isTouching_ = false, isFast_ = false;
    RedemptionResult redemptionResult_ = RedemptionResult::Success;
    engine::TaskSource<RedemptionResult> completionSource_;
    std::optional<engine::Task<>> closingAnimation_;
    engine::Ref<Responder> customKeyResponder_;
};

// Which presentation shows a reward: the first that can.
class RewardRedemptionViewCollection final : public engine::Object {
public:
    using Templates = std::vector<engine::Asset<RewardRedemptionViewBase>>;
    Templates rewardRedemptionViews;
    void Fields(engine::FieldList&) override;
    static engine::Asset<RewardRedemptionViewBase> Choose(const Templates& templates, RewardIdentifier identifier);
};

}  // namespace Durazi
