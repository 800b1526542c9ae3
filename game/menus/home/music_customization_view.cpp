#include "game/menus/home/music_customization_view.h"

#include "engine/ui/button.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "engine/ui/toggle.h"
#include "game/content/config/game_configs_manager.h"
#include "game/core/localization.h"
#include "game/core/sfx_manager.h"
#include "game/core/vibration_manager.h"
#include "game/ui/navigation/key_responder.h"
#include "game/ui/widgets/carousel.h"

template struct engine::Registered<Durazi::MusicCustomizationDifficultyBlock>;
template struct engine::Registered<Durazi::MusicCustomizationView>;

namespace Durazi {

// ---- the difficulty of one player

void MusicCustomizationDifficultyBlock::Choice::Fields(engine::FieldList& f) {
    FIELDS(f, control, stars);
}
void MusicCustomizationDifficultyBlock::Fields(engine::FieldList& f) {
    FIELDS(f, choices);
}

void MusicCustomizationDifficultyBlock::Initialize(engine::Asset<MusicInfo> musicInfo,
                                                   SelectedDifficulty& selectedDifficulty) {
    auto& mode = PlayerDataManager::Instance()->appViewState.selectedGameMode;
    for (int i = 0; auto& choice : choices) {
        const auto difficulty = BeatmapDifficulty(i++);
        choice.control->changed.Add(*this, [&selectedDifficulty, control = choice.control, difficulty] {
            if (control->on) selectedDifficulty.Set(difficulty);
        });
    }
    engine::ForEach(*this, engine::Latest(mode.Values(), selectedDifficulty.Values()),
                    [this, musicInfo](const std::tuple<GameModeType, BeatmapDifficulty>& choice) {
                        ShowCharts(*musicInfo, std::get<0>(choice), std::get<1>(choice));
                    })
        .Forget();
}

void MusicCustomizationDifficultyBlock::ShowCharts(const MusicInfo& musicInfo, GameModeType gameModeType,
                                                   BeatmapDifficulty selected) {
    const std::string selectedId = musicInfo.NearestBeatmapInfoId(gameModeType, selected);
    for (int i = 0; auto& choice : choices) {
        const auto difficulty = BeatmapDifficulty(i++);
        const std::string id = musicInfo.BeatmapInfoIdWithFilter(gameModeType, difficulty);
        choice.control->GetNode().SetActive(!id.empty());
        if (id.empty()) continue;
        choice.control->Set(id == selectedId);
        choice.stars->SetDifficultyLevel(difficulty, musicInfo.BeatmapInfoById(id)->beatmapDifficultyLevel);
    }
}

// ---- the page

void MusicCustomizationView::Fields(engine::FieldList& f) {
    SimpleCanvasView::Fields(f);
    FIELDS(f, startButton, tutorialButton, skinsButton, jacket, titleLabel, artistLabel, difficultyBlockP1,
           difficultyBlockP2);
}

void MusicCustomizationView::OnCreate() {
    SimpleCanvasView::OnCreate();
    startButton->clicked.Add(*this, [this] {
        if (!IsActive() || std::exchange(enteringGame_, true)) return;
        VibrationManager::OnStartButtonClick();
        SfxManager::Instance()->PlayGamePlay();
        startButtonClicked.Raise(CreateGameplayConfig());
    });
    tutorialButton->clicked.Add(*this, [this] {
        if (!IsActive() || std::exchange(enteringGame_, true)) return;
        VibrationManager::OnButtonClick();
        SfxManager::Instance()->PlayGeneralSwitch();
        TutorialClicked.Raise(PlayerDataManager::Instance()->appViewState.selectedGameMode.Get());
    });
    skinsButton->clicked.Add(*this, [this] {
        if (!IsActive() || enteringGame_) return;
        VibrationManager::OnButtonClick();
        SfxManager::Instance()->PlayGeneralSwitch();
        SkinsButtonClicked.Raise();
    });
}

void MusicCustomizationView::InitializeFreePlay(engine::Asset<MusicInfo> musicInfo, engine::Rect, bool,
                                                bool isFromRandom) {
    musicInfo_ = std::move(musicInfo);
    isFromRandom_ = isFromRandom;
    auto& state = PlayerDataManager::Instance()->appViewState;
    const std::string& locale = Localization::Instance().selectedLocale.Get();
    titleLabel->text = musicInfo_->GetLocalizedMusicName(locale);
    artistLabel->text = musicInfo_->GetLocalizedArtistName(locale);
    engine::ForEach(*this, state.selectedGameMode.Values(), [this](GameModeType mode) {
        jacket->sprite = musicInfo_->GetMusicJacket(mode);
    }).Forget();
    difficultyBlockP1->Initialize(musicInfo_, state.selectedDifficulty);
    difficultyBlockP2->Initialize(musicInfo_, state.selectedDifficultyP2);
    difficultyBlockP2->GetNode().SetActive(state.isTwoPlayerGame.Get());
}

GameplayConfig MusicCustomizationView::CreateGameplayConfig() const {
    auto& state = PlayerDataManager::Instance()->appViewState;
    const GameModeType mode = state.selectedGameMode.Get();
    GameplayConfig config;
    config.musicInfo = musicInfo_;
    config.gameModeInfo = GameConfigsManager::Instance()->GetGameModeInfo(mode);
    config.beatmapInfoId = musicInfo_->NearestBeatmapInfoId(mode, state.selectedDifficulty.Get());
    config.beatmapInfoIdP2 = musicInfo_->NearestBeatmapInfoId(mode, state.selectedDifficultyP2.Get());
    config.numOfPlayers = state.isTwoPlayerGame.Get() ? 2 : 1;
    return config;
}

void MusicCustomizationView::OnBackButton() {
    if (!IsActive() || enteringGame_) return;
    SimpleCanvasView::OnBackButton();
    BackButtonClicked.Raise();
}

}  // namespace Durazi
