// A row of rewards that scrolls sideways. A line runs along it up to the player's progress, and a claimed reward opens
// its presentation.
#pragma once
#include "game/core/enum_dictionary.h"
#include "game/menus/rewards/reward_redemption_view.h"
#include "game/ui/widgets/background_globe.h"

namespace engine {
class LayoutGroup;
class ScrollArea;
}  // namespace engine

namespace Durazi {

class RoadRewardBlockBase : public engine::Component {
public:
    enum class ProgressState { Unachieved, Achieved };
    struct ColorConfig {
        engine::vec4 background{1}, foreground{1};
        void Fields(engine::FieldList& f) { FIELDS(f, background, foreground); }
    };
    EnumDictionary<ProgressState, ColorConfig> progressStateColorConfig;
    float progressLineBlock = 0;  // how long the line is inside a block, in its middle
    float blockWidth = 0;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    virtual void SetIsVisible(bool value) = 0;  // whether it is in sight
    virtual int Target() const = 0;             // the progress at which it is reached
};

class RoadViewBaseConfig final : public engine::Component {
public:
    engine::Ref<engine::FeedbackSequence> readyAnimator;  // once the road is filled
    engine::Ref<engine::Node> blockContainer;
    engine::Ref<engine::ScrollArea> blockScrollView;
    engine::Ref<engine::LayoutGroup> scrollContentLayoutGroup, blockLayoutGroup;
    engine::Ref<engine::Node> progressLineBackground, progressLineForeground, progressTipParticles;
    RewardRedemptionViewCollection::Templates redemptionViewTemplates;  // the first that can show a reward does
    void Fields(engine::FieldList&) override;
};

using RewardDefinitions = EnumDictionary<RewardIdentifier, engine::Asset<RewardDefinition>>;

class RoadViewBase : public SimpleCanvasView {
public:
    engine::Asset<RoadRewardBlockBase> blockTemplate;  // as wide as all
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnStart() override { UpdateBlocksVisibility(); }

    static constexpr float scrollToLongitudeScale = .05f;    // degrees for each unit
    static constexpr float tipParticlesScaleDuration = .3f;  // seconds
    static constexpr float visibilityPadding = 10;

    void Initialize(engine::Property<engine::vec2>& latLong);  // of the globe behind the menus, which turns along
    // With the blocks that are there already.
    void InitializeFull(const RewardDefinitions& definitions, std::shared_ptr<const RewardJourneyConfigs> configs,
                        const engine::Property<int>& playerProgress);

    engine::Task<> Dismiss(bool animate) override;
    engine::Task<> EnterBackground(ViewIdentifier child, bool animate) override;
    engine::Task<> EnterForeground(ViewIdentifier child, bool animate) override;

    virtual void UpdatePlayerProgress(int progress);
    void ScrollToProgress(int progress);
    float TipPositionOfProgress(int progress) const;
    float ComputeNormalizedPositionForScrolling(float x) const;  // which brings x to the middle
    void ShowRedemptionView(const RoadReward& reward, RewardJourneyData::JourneyType journeyType, int blockIndex);

protected:
    engine::Ref<RoadViewBaseConfig> config;

private:
    void BindLatLongTracker();
    void UpdateBlocksVisibility();
    engine::Task<> ShowTipParticles();
    engine::Task<> HideTipParticles();
    engine::Task<> ShowRedemptionViewAsync(engine::Ref<RewardRedemptionViewBase> presentation);

    static constexpr float progressLineStart = 0;
    RewardDefinitions rewardDefinitions_;
    std::shared_ptr<const RewardJourneyConfigs> rewardJourneyConfigs_;
    std::vector<int> blockTargets_;  // ascending
    std::vector<engine::Ref<RoadRewardBlockBase>> allBlocks_;
    std::optional<LatLongTracker> latLongTracker_;
    engine::Property<engine::vec2> scrollLatLong_;
};

}  // namespace Durazi
