#include "game/menus/roads/star_road_blocks.h"

#include "engine/ui/button.h"
#include "engine/ui/image.h"
#include "engine/ui/shape.h"
#include "engine/ui/text.h"
#include "game/core/localization.h"
#include "game/core/sfx_manager.h"
#include "game/core/vibration_manager.h"
#include "game/menus/rewards/reward_particles.h"

template struct engine::Registered<Durazi::StandardRewardBlock>;
template struct engine::Registered<Durazi::StarRoadRewardBlock>;

namespace Durazi {

using engine::vec2;
using engine::vec3;

// ---- one reward

void StandardRewardBlock::Fields(engine::FieldList& f) {
    FIELDS(f, button, particleContainer, imagePositioner, descriptionPositioner, iconPositioner, image, description,
           checkedMarkIcon, lockedIcon, rectConfigsMap, blockSize);
}
void StandardRewardBlock::OnCreate() {
    button->clicked.Add(*this, [this] { OnClick.Raise(state_); });
}

void StandardRewardBlock::SetUp(BlockSize size, const RewardDefinition& definition, int count, State newState) {
    if (newState < State::Locked || newState > State::Redeemed)
        throw std::out_of_range(engine::Format("a reward has no state {0}", int(newState)));
    blockSize = size;
    state_ = newState;
    const bool isRedeemed = newState == State::Redeemed;
    lockedIcon->SetActive(newState == State::Locked || newState == State::LockedShining);
    checkedMarkIcon->SetActive(isRedeemed);

    const RectConfigs& rects = rectConfigsMap[size];
    image->sprite = definition.GetSprite(count, size == BlockSize::Big);
    image->color = {1, 1, 1, isRedeemed ? .5f : 1};
    image->GetNode().size = vec2(rects.imageSize);
    imagePositioner->position = {0, -rects.imagePadding, 0};
    iconPositioner->position = {-rects.iconPadding, rects.iconPadding, 0};
    descriptionPositioner->position = {0, rects.descriptionOffset, 0};
    if (activeParticles_) activeParticles_->SetContainerWidth(rects.imageSize);
    shouldShowParticles_ = newState == State::LockedShining || newState == State::Unlocked;
    UpdateParticles();

    description->text = TableNameMethods::GetLocalizedString(definition.descriptionLocalizationKey);
    if (definition.showCount) description->text = engine::Format("{0} x {1}", description->text, count);
}
void StandardRewardBlock::SetIsVisible(bool value) {
    if (std::exchange(isVisible_, value) != value) UpdateParticles();
}
void StandardRewardBlock::UpdateParticles() {
    const bool wanted = shouldShowParticles_ && isVisible_;
    if (wanted == particleContainer->IsActive()) return;
    if (wanted) {
        activeParticles_ = particlesPool_->Retain(*particleContainer);
        activeParticles_->SetContainerWidth(rectConfigsMap[blockSize].imageSize);
    } else if (activeParticles_) {
        particlesPool_->Release(*activeParticles_);
        activeParticles_ = nullptr;
    }
    particleContainer->SetActive(wanted);
}

// ---- both of them, and the stars that they cost

void StarRoadRewardBlock::Fields(engine::FieldList& f) {
    RoadRewardBlockBase::Fields(f);
    FIELDS(f, bonusBlockContainer, bonusBlock, standardBlock, colorBorder, dimmedBorderColor, starCountBackground,
           starCountLabel, tooltipAnchor);
}
void StarRoadRewardBlock::OnCreate() {
    RoadRewardBlockBase::OnCreate();
    bonusBlock->OnClick.Add(*this, [this](auto state) { HandleClick(true, state); });
    standardBlock->OnClick.Add(*this, [this](auto state) { HandleClick(false, state); });
}

void StarRoadRewardBlock::SetUp(int target, const engine::Property<int>& playerStarCount,
                                engine::Ref<RewardUnlockedParticlesPool> particlesPool,
                                std::optional<RoadReward> bonusReward, std::optional<RoadReward> standardReward,
                                const RewardDefinitions& rewardDefinitions, engine::Stream<bool> bonusRedeemed,
                                engine::Stream<bool> standardRedeemed) {
    starTarget_ = target;
    starCount_ = playerStarCount.Get();
    particlesPool_ = particlesPool;
    starCountLabel->text = std::to_string(target);
    Fill(bonus_, *bonusBlock, *bonusBlockContainer, bonusReward, rewardDefinitions, std::move(bonusRedeemed));
    Fill(standard_, *standardBlock, standardBlock->GetNode(), standardReward, rewardDefinitions,
         std::move(standardRedeemed));
    ForEach(*this, playerStarCount.Values(), [this](int stars) {
        starCount_ = stars;
        Refresh();
    }).Forget();
}
void StarRoadRewardBlock::Fill(Slot& slot, StandardRewardBlock& block, engine::Node& container,
                               const std::optional<RoadReward>& reward, const RewardDefinitions& definitions,
                               engine::Stream<bool> redeemed) {
    if (!reward) return container.Destroy();
    slot = {block, *reward, definitions[reward->itemIdentifier]};
    block.Initialize(particlesPool_);
    ForEach(*this, std::move(redeemed), [this, &slot](bool isRedeemed) {
        slot.isRedeemed = isRedeemed;
        Refresh();
    }).Forget();
}

void StarRoadRewardBlock::Refresh() {
    using enum StandardRewardBlock::State;
    const bool isAchieved = starCount_ >= starTarget_;
    const ColorConfig& colors =
        progressStateColorConfig[isAchieved ? ProgressState::Achieved : ProgressState::Unachieved];
    starCountBackground->color = colors.background;
    starCountLabel->color = colors.foreground;
    for (Slot* slot : {&bonus_, &standard_})
        if (slot->block)
            slot->block->SetUp(*slot->definition, slot->reward.count,
                               !isAchieved        ? Locked
                               : slot->isRedeemed ? Redeemed
                                                  : Unlocked);
    if (!bonus_.block) return;
    colorBorder->showsColors = bonus_.block->BlockState() == Unlocked;
    colorBorder->color = colorBorder->showsColors ? engine::vec4(1) : dimmedBorderColor;
}

void StarRoadRewardBlock::SetIsVisible(bool value) {
    for (Slot* slot : {&bonus_, &standard_})
        if (slot->block) slot->block->SetIsVisible(value);
}
bool StarRoadRewardBlock::HasAnyBlockUnlocked() const {
    const auto isOpen = [](const Slot& slot) {
        return slot.block && slot.block->BlockState() == StandardRewardBlock::State::Unlocked;
    };
    return isOpen(bonus_) || isOpen(standard_);
}
void StarRoadRewardBlock::HandleClick(bool isBonus, StandardRewardBlock::State state) {
    using enum StandardRewardBlock::State;
    if (state == Unlocked || (isBonus && state == LockedShining)) return OnRedeem.Raise(starTarget_, isBonus);
    VibrationManager::OnLockedItemClick();
    SfxManager::Instance()->PlayGeneralLocked();
}

}  // namespace Durazi
