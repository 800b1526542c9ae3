// Gems pop out in a ring and fly one after the other into the counter of the bar, which counts each that lands.
#pragma once
#include "game/menus/rewards/reward_redemption_view.h"

namespace engine {
class Animator;
class RawImage;
}  // namespace engine

namespace Durazi {

class GemsRewardRedemptionAnimator final : public engine::Component {
public:
    engine::Asset<engine::Node> spawnParticlesTemplate, gemHighlightTemplate;  // where they appear and where they land
    engine::Asset<engine::Animator> gemTemplate;
    engine::Ref<engine::Node> stage;
    float spawnRadius = 3, spawnRadiusSpan = .5f, normalSpan = .5f;
    engine::vec3 normalDirection{0, 1, 0};  // the axis of the ring
    static constexpr int intervalMs = 200;  // between one gem's departure and the next
    void Fields(engine::FieldList&) override;
    void OnDestroy() override { Count(owed_); }

    void Initialize(int aNumGems) { Initialize(aNumGems, aNumGems); }
    void Initialize(int aNumGems, int inputTotalDelta);  // so many models, and what they are worth together
    // The account has the gems already: takes them off the shown count until they land. What never lands comes back.
    void HoldBack(int gems);

    engine::Task<> PlaySpawnAnimation();
    engine::Task<> PlayFlyingAnimation(engine::vec3 target);
    engine::Task<> Dismiss();

private:
    struct Gem {
        engine::quat rotation;
        engine::vec3 place;
        engine::Ref<engine::Node> container = nullptr;
        engine::Ref<engine::Animator> model = nullptr;
    };
    struct Pace {  // seconds
        float spawn, fly, rotation, highlight, scaleStep;
    };
    const Pace& GetPace() const;
    engine::Task<> FlyOneGem(int i, engine::vec3 target);
    engine::Task<> FlyAlongPath(engine::Ref<engine::Node> container, engine::vec3 target);
    void Count(int gems);

    std::vector<Gem> gems_;
    int totalDelta_ = 0, owed_ = 0;
};

class GemsRewardRedemptionView final : public RewardRedemptionViewBase {
public:
    engine::Ref<GemsRewardRedemptionAnimator> animator;
    engine::Ref<engine::Node> targetPositioner;  // where they fly when no bar counts them
    engine::Ref<engine::Camera> previewerCamera;
    engine::Ref<engine::RawImage> picture;  // what that camera sees, over the page below
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    // Its canvas stays as designed.
    void SetViewCamera(engine::Ref<engine::Camera>) override {}
    void SetViewOrder(int) override {}
    ControlConfig Controls() const override { return ControlConfig::CoinCount; }
    bool CanHandle(RewardIdentifier identifier) const override { return identifier == RewardIdentifier::Gem; }
    void Initialize(const RoadReward& reward, const RewardDefinition&, const RewardJourneyConfigs&,
                    RewardJourneyData::JourneyType type, int index) override;

private:
    bool SkipReadyAnimator() const override { return true; }
    engine::Task<RedemptionResult> RunAnimator() override;
    engine::Task<> DismissAnimator() override { return animator->Dismiss(); }
    engine::Task<RedemptionResult> TryRedeemRoadReward();
    engine::vec3 FlightTarget() const;

    RewardJourneyData::JourneyType journeyType_{};
    int blockIndex_ = 0;
};

}  // namespace Durazi
