// The blocks of the star road: a number of stars, and what it earns.
#pragma once
#include "game/menus/roads/reward_road.h"

namespace engine {
class Image;
class Shape;
class Text;
}  // namespace engine

namespace Durazi {

class RewardUnlockedParticles;
class RewardUnlockedParticlesPool;

// One reward.
class StandardRewardBlock final : public engine::Component {
public:
    enum class BlockSize { Big, Medium, Small };
    enum class State { Locked, LockedShining, Unlocked, Redeemed };
    struct RectConfigs {
        float imagePadding = 0, imageSize = 0, iconPadding = 0, descriptionOffset = 0;
        void Fields(engine::FieldList& f) { FIELDS(f, imagePadding, imageSize, iconPadding, descriptionOffset); }
    };
    engine::Ref<engine::Button> button;
    engine::Ref<engine::Node> particleContainer, imagePositioner, descriptionPositioner, iconPositioner;
    engine::Ref<engine::Image> image;
    engine::Ref<engine::Text> description;
    engine::Ref<engine::Node> checkedMarkIcon, lockedIcon;
    EnumDictionary<BlockSize, RectConfigs> rectConfigsMap;
    BlockSize blockSize = BlockSize::Big;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    engine::Event<State> OnClick;
    void Initialize(engine::Ref<RewardUnlockedParticlesPool> particlesPool) { particlesPool_ = particlesPool; }
    void SetUp(const RewardDefinition& definition, int count, State newState) {
        SetUp(blockSize, definition, count, newState);
    }
    void SetUp(BlockSize size, const RewardDefinition& definition, int count, State newState);
    State BlockState() const { return state_; }
    void SetIsVisible(bool value);

private:
    void UpdateParticles();

    State state_ = State::Locked;
    engine::Ref<RewardUnlockedParticlesPool> particlesPool_;
    engine::Ref<RewardUnlockedParticles> activeParticles_;
    bool isVisible_ = false, shouldShowParticles_ = false;
};

class StarRoadRewardBlock final : public RoadRewardBlockBase {
public:
    engine::Ref<engine::Node> bonusBlockContainer;
    engine::Ref<StandardRewardBlock> bonusBlock, standardBlock;
    engine::Ref<engine::Shape> colorBorder;  // around the bonus
    engine::vec4 dimmedBorderColor{1};       // unless that can be claimed
    engine::Ref<engine::Graphic> starCountBackground;
    engine::Ref<engine::Text> starCountLabel;
    engine::Ref<engine::Node> tooltipAnchor;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    engine::Event<int, bool> OnRedeem;  // its stars, and whether it is the bonus
    // Without a reward its slot is gone.
    void SetUp(int target, const engine::Property<int>& playerStarCount,
               engine::Ref<RewardUnlockedParticlesPool> particlesPool, std::optional<RoadReward> bonusReward,
               std::optional<RoadReward> standardReward, const RewardDefinitions& rewardDefinitions,
               engine::Stream<bool> bonusRedeemed, engine::Stream<bool> standardRedeemed);
    int Target() const override { return starTarget_; }
    void SetIsVisible(bool value) override;
    bool HasAnyBlockUnlocked() const;

private:
    struct Slot {
        engine::Ref<StandardRewardBlock> block;  // absent without a reward
        RoadReward reward;
        engine::Asset<RewardDefinition> definition;
        bool isRedeemed = false;
    };
    void Fill(Slot& slot, StandardRewardBlock& block, engine::Node& container, const std::optional<RoadReward>& reward,
              const RewardDefinitions& definitions, engine::Stream<bool> redeemed);
    void Refresh();
    void HandleClick(bool isBonus, StandardRewardBlock::State state);

    int starTarget_ = 0, starCount_ = 0;
    engine::Ref<RewardUnlockedParticlesPool> particlesPool_;
    Slot bonus_, standard_;
};

}  // namespace Durazi
