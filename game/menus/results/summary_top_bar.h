// What stands above a result: the song that was played, and the ways to go on.
#pragma once
#include "game/gameplay/end_game_info.h"
#include "game/shell/view.h"

namespace engine {
class Button;
class Image;
class Shape;
class Text;
}  // namespace engine

namespace Durazi {

class DifficultyStars;

class SummaryMusicInfoDisplay final : public engine::Component {
public:
    engine::Ref<engine::Text> musicTitle, musicSubtitle;
    engine::Ref<engine::Image> musicJacket;
    engine::Ref<DifficultyStars> difficultyStars;  // of one player; two may have different charts
    void Fields(engine::FieldList&) override;

    void UpdateDetails(const EndGameInfo& endGameInfo);
    void UpdateDetails(const MusicInfo& musicInfo, const BeatmapInfo& beatmapInfo, int numOfPlayers);
};

class SummaryTopLevelControlPanel final : public TopLevelControlPanel {
public:
    DismissableButton retryButton, confirmButton, starCount, coinCount;
    engine::Ref<engine::Node> starIcon, coinIcon;
    engine::Ref<SummaryMusicInfoDisplay> musicInfoSubUI;
    engine::Ref<DismissableControl> musicInfoSubUIControl;
    engine::Ref<engine::Shape> confirmButtonImage;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    void SetEndGameInfo(const EndGameInfo& endGameInfo) { musicInfoSubUI->UpdateDetails(endGameInfo); }
    engine::vec3 CoinIconWorldPos() const override { return coinIcon->WorldPosition(); }
    engine::Node* StarIconTransform() const override { return starIcon.Get(); }

private:
    DismissableControl* GetDismissableControl(ControlConfig controlIdentifier) const override;
    Halix::KeyboardNavigation::KeyResponder* GetKeyResponder(ControlConfig control) const override;
    const DismissableButton* ButtonOf(ControlConfig control) const;
};

// A result's bar as a view of its own.
class SummaryTopView final : public SimpleCanvasView {
public:
    engine::Ref<SummaryMusicInfoDisplay> musicInfoSubUI;
    engine::Ref<engine::Button> retryButton, nextButton;
    bool allowButtonTriggers = false;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnUpdate() override;

    std::function<void()> retryButtonClicked;
    void Initialize(std::shared_ptr<const EndGameInfo> endGameInfo) { endGameInfo_ = std::move(endGameInfo); }
    void SetNextButtonCallback(std::function<void()> callback) { nextButtonClicked_ = std::move(callback); }
    void HandleRetryButton();
    void HandleNextButton();

    engine::Task<> Present(bool animate) override;
    ViewIdentifier Identifier() const override { return ViewIdentifier::ChapterSummaryOverlay; }
    ControlConfig Controls() const override { return ControlConfig::None; }

private:
    std::shared_ptr<const EndGameInfo> endGameInfo_;
    std::function<void()> nextButtonClicked_;
};

}  // namespace Durazi
