// What a play earned in experience, and how far that leads on the road to the next level, or beyond it.
#pragma once
#include "game/gameplay/play_progress.h"

namespace engine {
class FeedbackSequence;
class Image;
class Text;
}  // namespace engine

namespace Durazi {

class NumberCounterAnimation;

class SummaryExpSection final : public engine::Component {
public:
    static constexpr float expCountingDuration = 1, currentExpAnimationDuration = 1;  // seconds
    // The road is two levels long. From each, the fill covers what lies between these two parts of it.
    static constexpr float filledLineAnchorRatioPadding = 0.1f;

    engine::Ref<engine::FeedbackSequence> expPageEntryPageAnimation, levelUpAnimation;
    engine::Ref<NumberCounterAnimation> exerciseExpCounter, skillExpCounter, totalExpCounter;
    engine::Ref<NumberCounterAnimation> currentExpCounter;  // since the current level began
    engine::Ref<engine::Text> nextLevelExpValue, currentLevelValue, nextLevelValue;
    engine::Ref<engine::Node> filledLineTransform;       // its right anchor is moved
    engine::Ref<engine::Node> focusRegionRectTransform;  // the road; one width further left it shows the next level
    engine::Ref<engine::Image> curLevelBadge, nextLevelBadge;
    engine::Ref<engine::Node> expMultiplierSection;
    engine::Ref<engine::Text> expMultiplierText;
    void Fields(engine::FieldList&) override;

    void Initialize(const GameExpChangeInfo& expChangeInfo);
    engine::Task<> PlayInitializationAnimation();
    engine::Task<> PlayExpEntryAnimationIfNeeded();  // once
    void ShowReachedLevel();
    void PlayExpLevelUpSFX();

private:
    void ShowLevels(int level);
    void PlayExpCountingSFX();
    engine::Task<> PlayCurrentExpAnimation();
    engine::Task<> PlayFilledLineAnimation(float delay, float duration);

    GameExpChangeInfo expChangeInfo_;
    bool hasPlayedEntryAnimation_ = false;
};

}  // namespace Durazi
