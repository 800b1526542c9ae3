// Before a song: how hard it shall be for each player, and the start.
#pragma once
#include "game/playerdata/player_data_manager.h"
#include "game/shell/view.h"
#include "game/ui/widgets/small_widgets.h"

namespace engine {
class Button;
class Image;
}  // namespace engine

namespace Durazi {

class DifficultyStars;

// One player's choice among the song's charts.
class MusicCustomizationDifficultyBlock final : public engine::Component {
public:
    struct Choice {
        engine::Ref<engine::Toggle> control;
        engine::Ref<DifficultyStars> stars;
        void Fields(engine::FieldList& f);
    };
    std::vector<Choice> choices;  // easy, normal, hard
    void Fields(engine::FieldList&) override;

    using SelectedDifficulty = engine::Property<BeatmapDifficulty>;
    void Initialize(engine::Asset<MusicInfo> musicInfo, SelectedDifficulty& selectedDifficulty);

private:
    // A song may lack charts in a mode: the nearest one that there is shows as chosen.
    void ShowCharts(const MusicInfo& musicInfo, GameModeType gameModeType, BeatmapDifficulty selected);
};

class MusicCustomizationView final : public SimpleCanvasView {
public:
    engine::Ref<engine::Button> startButton, tutorialButton, skinsButton;
    engine::Ref<engine::Image> jacket;
    engine::Ref<engine::Text> titleLabel, artistLabel;
    engine::Ref<MusicCustomizationDifficultyBlock> difficultyBlockP1, difficultyBlockP2;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    // The cover comes from its place in the list; the dots tell which charts are cleared.
    void InitializeFreePlay(engine::Asset<MusicInfo> musicInfo, engine::Rect initialJacketRect, bool showDots,
                            bool isFromRandom);
    bool IsFromRandom() const { return isFromRandom_; }

    engine::Event<GameplayConfig> startButtonClicked;
    engine::Event<GameModeType> TutorialClicked;
    engine::Event<OutputDeviceType> SyncAudioButtonClicked;
    engine::Event<> SkinsButtonClicked;
    engine::Event<> BackButtonClicked;  // the view is leaving already

    ViewIdentifier Identifier() const override { return ViewIdentifier::MusicCustomization; }
    ControlConfig Controls() const override {
        return ControlConfig::Back | ControlConfig::GameplaySettings | ControlConfig::TopGameModeButton;
    }
    void OnBackButton() override;

private:
    GameplayConfig CreateGameplayConfig() const;

    engine::Asset<MusicInfo> musicInfo_;
    bool isFromRandom_ = false, enteringGame_ = false;
};

}  // namespace Durazi
