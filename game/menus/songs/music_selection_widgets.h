// What the song list shows and asks besides its wheel: the order of the songs, the difficulty, and the player's bests.
#pragma once
#include "engine/animation/easing.h"
#include "game/playerdata/localization.h"

namespace engine {
class Button;
class Canvas;
class FeedbackSequence;
class Image;
}  // namespace engine

namespace Durazi {

class BeatmapInfo;
class DifficultyStars;
class GradeHolder;
struct AllTimeBestRecord;

// Names the order, and tells when the player wants another one.
class SortSelector final : public engine::Component {
public:
    engine::Ref<SortNameSelector> sortNameSelector;
    engine::Ref<engine::Button> sortButton, orderButton;
    engine::Ref<engine::Image> orderButtonIcon;
    engine::Asset<engine::Texture> ascOrderIcon, descOrderIcon;
    engine::Ref<engine::FeedbackSequence> sortButtonRefreshAnimator, orderButtonRefreshAnimator;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    void SetSortType(SortType sortType);
    void SetOrderType(OrderType orderType);
    engine::Event<> SortButtonClicked, OrderButtonClicked;
};

// Shows the difficulty and how hard a song's chart is with it, and tells when the player wants another one.
class DifficultySelector final : public engine::Component {
public:
    engine::Ref<DifficultyNameSelector> difficultyNameSelector;
    engine::Ref<engine::Text> difficultyText;
    engine::Ref<engine::Canvas> renderingCanvas;
    engine::Ref<engine::Button> button;
    engine::Ref<DifficultyStars> stars;
    engine::Ref<engine::FeedbackSequence> refreshAnimator;
    float unavailableTextAlpha = .5f, textCrossFadeDuration = .2f;  // seconds
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    void SetVisible(bool value);
    void SetTextDisplay(BeatmapDifficulty difficulty);
    void SetLevelDisplay(const BeatmapInfo* beatmapInfo);  // null: there is no such chart
    engine::Event<> DifficultyButtonClicked;
};

// The best grade of each difficulty.
class SongSelectionGradeDisplay final : public engine::Component {
public:
    std::vector<engine::Ref<GradeHolder>> holdersList;
    engine::Ref<engine::Canvas> displayCanvas;
    engine::Ref<engine::Node> maskTransform;  // cuts off what it doesn't reach yet
    engine::Curve animationCurve;
    float animationDuration = .5f;  // seconds
    void Fields(engine::FieldList&) override;

    const std::vector<engine::Ref<GradeHolder>>& GradeHolders() const { return holdersList; }
    void EnableRendering(bool value);
    engine::Task<> PlayRevealAnimation();  // from left to right
};

// The best result on one chart.
class BeatmapAllTimeBestRecordDisplay final : public engine::Component {
public:
    engine::Ref<engine::Node> maskTransform;
    engine::Ref<engine::Text> accuracyLabel;
    engine::Ref<GradeHolder> gradeHolder;
    void Fields(engine::FieldList&) override;

    void SetAllTimeBestRecord(const AllTimeBestRecord* record, bool showSwipeAnimation);  // null: there is none
};

}  // namespace Durazi
