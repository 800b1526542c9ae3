// Which goals of a chapter a play has met, over its result.
#pragma once
#include "game/gameplay/end_game_info.h"
#include "game/shell/view.h"

namespace engine {
class CanvasGroup;
class Shape;
class Text;
}  // namespace engine

namespace Durazi {

class MusicCustomizationChapterCustomizationItem;

// A flag that comes from one side, says whether the chapter is passed, and leaves to the other side.
class ResultFlagTween final : public engine::Component {
public:
    engine::Ref<engine::CanvasGroup> resultFlagCanvasGroup;
    engine::Ref<engine::Text> resultTitle;
    engine::Ref<engine::Shape> resultFlag;
    std::string passText = "summary_passed", failText = "summary_keep_trying";  // keys of texts
    engine::Ref<engine::Node> flagStartPoint, flagMidPoint, flagEndPoint;
    float fillInOutDuration = 0.5f, gapTimeBetweenInOut = 1;  // seconds
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    void UpdateResultInfo(bool passed);
    engine::Task<> PlayAnimation();

private:
    engine::Task<> Move(float from, float to, engine::Ref<engine::Node> start, engine::Ref<engine::Node> end);
};

class ChapterSummaryOverlayView final : public SimpleCanvasView {
public:
    engine::Ref<ResultFlagTween> resultFlag;
    float flagTweenDelay = 0.3f;  // seconds after the page begins to get dark
    engine::Ref<engine::Text> bookTitle, chapterNumber;
    engine::Asset<MusicCustomizationChapterCustomizationItem> goalsItemTemplate;
    engine::Ref<engine::Node> goalsContainer;
    void Fields(engine::FieldList&) override;
    void OnUpdate() override;

    void Initialize(std::shared_ptr<const EndGameInfo> endGameInfo) { endGameInfo_ = std::move(endGameInfo); }

    ViewIdentifier Identifier() const override { return ViewIdentifier::ChapterSummaryOverlay; }
    ControlConfig Controls() const override { return ControlConfig::Confirm; }
    engine::Task<> Present(bool animate) override;
    engine::Task<> Dismiss(bool animate) override;
    bool OnControlButton(TopLevelControlPanel::ButtonKind kind) override;

private:
    void ShowGoals();
    engine::Task<> PlayEntrySequence(bool animate);
    engine::Task<> WaveFlag();

    std::shared_ptr<const EndGameInfo> endGameInfo_;
    bool isPlayingAnimation_ = false;  // it comes
};

}  // namespace Durazi
