#include "game/menus/songs/music_customization_blocks.h"

#include "engine/animation/arrive.h"
#include "engine/animation/tween.h"
#include "engine/ui/button.h"
#include "engine/ui/shape.h"
#include "engine/ui/text.h"
#include "game/content/config/app_info.h"
#include "game/core/localization.h"
#include "game/core/sfx_manager.h"
#include "game/core/vibration_manager.h"
#include "game/ui/widgets/carousel.h"
#include "game/ui/widgets/small_widgets.h"

template struct engine::Registered<Durazi::MusicCustomizationInfoBlock>;
template struct engine::Registered<Durazi::MusicCustomizationAchievementBar>;
template struct engine::Registered<Durazi::MusicCustomizationAchievementBlock>;

namespace Durazi {

using namespace FeedbackSetExtension;

// ---- all panels

void MusicCustomizationBlock::OnCreate() {
    slideInAnimator = GetNode().Get<engine::FeedbackSequence>();
}
void MusicCustomizationBlock::SetActiveBlockIndex(int index) {
    const float middle = -1.5f - .5f * float(index);  // in heights of its slot
    if (!slideInAnimator->steps.empty())
        if (auto* slide = dynamic_cast<engine::AnchorStep*>(slideInAnimator->steps.front().get()))
            slide->from = {0, middle - .5f, 1, middle + .5f};
    slideInAnimator->Initialize();
}
engine::Task<> MusicCustomizationBlock::Present(bool animate) {
    return engine::Arrive(*slideInAnimator, animate);
}
engine::Task<> MusicCustomizationBlock::Dismiss(bool animate) {
    return engine::Leave(*slideInAnimator, animate);
}

// ---- the song

void MusicCustomizationInfoBlock::Fields(engine::FieldList& f) {
    FIELDS(f, musicInfoJacket, musicTitlePositioner, artistNamePositioner, musicTitleLabel, artistNameLabel,
           beatmapperLabel, beatmapperConfig, difficultyStars);
}

void MusicCustomizationInfoBlock::Initialize(engine::Asset<MusicInfo> aMusicInfo,
                                             std::optional<FixedDifficulty> difficultySettings,
                                             SelectedGameMode& selectedGameMode,
                                             SelectedDifficulty& selectedDifficulty) {
    const std::string& locale = Localization::Instance().selectedLocale.Get();
    musicTitleLabel->text = aMusicInfo->GetLocalizedMusicName(locale);
    artistNameLabel->text = aMusicInfo->GetLocalizedArtistName(locale);
    difficultyStars->GetNode().SetActive(difficultySettings.has_value());
    if (difficultySettings)
        difficultyStars->SetDifficultyLevel(difficultySettings->difficulty, difficultySettings->level);
    PlaceTexts(difficultySettings.has_value());
    ForEach(*this, engine::Latest(selectedGameMode.Values(), selectedDifficulty.Values()),
            [this, aMusicInfo](const std::tuple<GameModeType, BeatmapDifficulty>& choice) {
                ShowBeatmapper(*aMusicInfo, std::get<0>(choice), std::get<1>(choice));
            })
        .Forget();
}

void MusicCustomizationInfoBlock::PlaceTexts(bool withStars) {
    constexpr float jacketSize = 96;
    const float top = withStars ? 14 : 16, gap = withStars ? 20 : 22, step = top;
    musicInfoJacket->position.y = -top;
    musicTitlePositioner->position.y = -top - gap - jacketSize;
    artistNamePositioner->position.y = musicTitlePositioner->position.y - step;
}

void MusicCustomizationInfoBlock::ShowBeatmapper(const MusicInfo& song, GameModeType mode,
                                                 BeatmapDifficulty difficulty) {
    const BeatmapInfo* chart = song.BeatmapInfoWithFilter(mode, difficulty);
    const std::string& locale = Localization::Instance().selectedLocale.Get();
    beatmapperLabel->SetSmartStringArgument(
        "beatmapper", chart->overrideBeatmapper.empty()
                          ? beatmapperConfig->GetLocalizedBeatmapperString(locale, chart->beatmapper)
                          : chart->overrideBeatmapper);
}

// ---- what the player has earned

void MusicCustomizationAchievementBar::Fields(engine::FieldList& f) {
    FIELDS(f, labelText, countText, progressBarForeground, progressBarHalo, selectedAlpha, deselectedAlpha,
           disabledAlpha, presentDuration, crossFadeDuration);
}
void MusicCustomizationAchievementBar::OnCreate() {
    progressBarForeground->GetNode().anchorMax = {0, 1};
    progressBarHalo->color.a = 0;
}
void MusicCustomizationAchievementBar::Initialize(engine::vec4 foregroundColor) {
    progressBarForeground->color = foregroundColor;
    progressBarHalo->color = engine::vec4(engine::vec3(foregroundColor), 0);
}

void MusicCustomizationAchievementBar::SetProgress(int numCompleted, int numAvailable) {
    numerator_ = numCompleted;
    denominator_ = numAvailable;
    countText->text = numCompleted < 0 ? "" : engine::Format("{0}/{1}", numCompleted, numAvailable);
    FadeLabels(numCompleted < 0 ? disabledAlpha : selected_ ? selectedAlpha : deselectedAlpha, 0);
    ShowHalo();
}
void MusicCustomizationAchievementBar::SetSelected(bool selected) {
    if (std::exchange(selected_, selected) == selected) return;
    FadeLabels(selected ? selectedAlpha : deselectedAlpha, crossFadeDuration);
    ShowHalo();
}
void MusicCustomizationAchievementBar::FadeLabels(float alpha, float seconds) {
    for (auto& label : {labelText, countText}) {
        KillTweens(*label);
        TweenTo(*label, label->color.a, alpha, seconds);
    }
}
// Around an empty bar it would be a smudge.
void MusicCustomizationAchievementBar::ShowHalo(float delay) {
    KillTweens(*progressBarHalo);
    const bool isShown = isFilled_ && selected_ && numerator_ > 0;
    TweenTo(*progressBarHalo, progressBarHalo->color.a, isShown ? selectedAlpha : 0, crossFadeDuration,
            engine::Easing::OutQuad, delay);
}

engine::Task<> MusicCustomizationAchievementBar::Present(int delayMs, bool animate) {
    engine::Node& bar = progressBarForeground->GetNode();
    const float delay = float(delayMs) / 1000;
    KillTweens(bar);
    if (animate) {
        bar.anchorMax = {0, 1};
        progressBarHalo->color.a = 0;
    }
    isFilled_ = true;
    ShowHalo(delay);
    return TweenTo(bar, bar.anchorMax, {Fill(), 1}, animate ? presentDuration : 0, engine::Easing::OutCubic, delay)
        .GetTask();
}

void MusicCustomizationAchievementBlock::Fields(engine::FieldList& f) {
    FIELDS(f, colorConfig, achievementBars, moreButton);
}
void MusicCustomizationAchievementBlock::OnCreate() {
    MusicCustomizationBlock::OnCreate();
    moreButton->clicked.Add(*this, [this] {
        VibrationManager::OnButtonClick();
        SfxManager::Instance()->PlayGeneralSwitch();
        moreButtonClicked.Raise(records_);
    });
}

void MusicCustomizationAchievementBlock::Initialize(SongAchievementRecords songAchievementRecords,
                                                    SelectedDifficulty& selectedDifficulty) {
    for (int i = 0; auto color : {colorConfig->easyColor, colorConfig->normalColor, colorConfig->hardColor})
        achievementBars.at(size_t(i++))->Initialize(color);
    SetSongAchievementRecords(std::move(songAchievementRecords), false);
    ForEach(*this, selectedDifficulty.Values(), [this](BeatmapDifficulty difficulty) {
        for (int i = 0; auto& bar : achievementBars) bar->SetSelected(BeatmapDifficulty(i++) == difficulty);
    }).Forget();
}
void MusicCustomizationAchievementBlock::SetSongAchievementRecords(SongAchievementRecords newRecords, bool animate) {
    records_ = std::move(newRecords);
    for (int i = 0; auto& bar : achievementBars) {
        const auto* record = records_.GetRecordFor(BeatmapDifficulty(i++));
        bar->SetProgress(record ? record->Count() : -1, record ? SongAchievementRecords::totalBadges : -1);
    }
    if (animate) PresentBars(true).Forget();
}

engine::Task<> MusicCustomizationAchievementBlock::PresentBars(bool animate) {
    std::vector<engine::Task<>> bars;
    for (int i = 0; auto& bar : achievementBars) bars.push_back(bar->Present(animate ? 50 * i++ : 0, animate));
    return WhenAll(std::move(bars));
}
engine::Task<> MusicCustomizationAchievementBlock::Present(bool animate) {
    moreButton->GetNode().SetActive(!moreButtonClicked.IsEmpty());
    co_await MusicCustomizationBlock::Present(animate);
    PresentBars(animate).Forget();
}

}  // namespace Durazi
