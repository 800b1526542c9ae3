// The panels of the page before a song: they slide in one after the other. These tell about the song and what the
// player has earned on it.
#pragma once
#include "game/menus/results/song_achievement_records.h"
#include "game/ui/widgets/game_buttons.h"

namespace engine {
class Button;
class FeedbackSequence;
class Image;
class Shape;
class Text;
}  // namespace engine

namespace Durazi {

class BeatmapperConfig;
class DifficultyStars;
class DifficultyStarsConfig;
class HalixLocalizedString;
class MusicInfoJacket;

using SelectedDifficulty = engine::Property<BeatmapDifficulty>;

// It fills its slot: the row places that, and the slide moves the panel's anchors.
class MusicCustomizationBlock : public engine::Component {
public:
    engine::Ref<engine::FeedbackSequence> slideInAnimator;  // its first step moves the anchors
    void Fields(engine::FieldList&) override {}
    void OnCreate() override;

    void SetActiveBlockIndex(int index);  // among the panels that are shown: later ones come from further below
    virtual engine::Task<> Present(bool animate);
    virtual engine::Task<> Dismiss(bool animate);
};

class MusicCustomizationInfoBlock final : public MusicCustomizationBlock {
public:
    engine::Ref<engine::Node> musicInfoJacket;  // where the cover belongs, which flies there from the page before
    engine::Ref<engine::Node> musicTitlePositioner, artistNamePositioner;
    engine::Ref<engine::Text> musicTitleLabel, artistNameLabel;
    engine::Ref<HalixLocalizedString> beatmapperLabel;
    engine::Asset<BeatmapperConfig> beatmapperConfig;
    engine::Ref<DifficultyStars> difficultyStars;
    void Fields(engine::FieldList&) override;

    engine::Node& JacketRectTransform() const { return *musicInfoJacket; }
    struct FixedDifficulty {  // of a chapter
        BeatmapDifficulty difficulty;
        int level;
    };
    void Initialize(engine::Asset<MusicInfo> aMusicInfo, std::optional<FixedDifficulty> difficultySettings,
                    SelectedGameMode& selectedGameMode, SelectedDifficulty& selectedDifficulty);

private:
    void PlaceTexts(bool withStars);
    void ShowBeatmapper(const MusicInfo& song, GameModeType mode, BeatmapDifficulty difficulty);
};

// How many of a chart's badges the player has.
class MusicCustomizationAchievementBar final : public engine::Component {
public:
    engine::Ref<engine::Text> labelText, countText;
    engine::Ref<engine::Shape> progressBarForeground, progressBarHalo;
    float selectedAlpha = 1, deselectedAlpha = 0.6f, disabledAlpha = 0.2f;
    float presentDuration = 0.3f, crossFadeDuration = 0.3f;  // seconds
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    void Initialize(engine::vec4 foregroundColor);
    void SetProgress(int numCompleted, int numAvailable);  // negative: the player has no result there
    void SetSelected(bool selected);
    engine::Task<> Present(int delayMs, bool animate);  // fills it

private:
    float Fill() const { return numerator_ < 1 ? 0 : float(numerator_) / float(denominator_); }
    void FadeLabels(float alpha, float seconds);
    void ShowHalo(float delay = 0);

    int numerator_ = 0, denominator_ = 1;
    bool selected_ = false, isFilled_ = false;
};

class MusicCustomizationAchievementBlock final : public MusicCustomizationBlock {
public:
    engine::Asset<DifficultyStarsConfig> colorConfig;
    std::vector<engine::Ref<MusicCustomizationAchievementBar>> achievementBars;  // easy, normal, hard
    engine::Ref<engine::Button> moreButton;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    void Initialize(SongAchievementRecords songAchievementRecords, SelectedDifficulty& selectedDifficulty);
    void SetSongAchievementRecords(SongAchievementRecords newRecords, bool animate);
    engine::Task<> PresentBars(bool animate);
    engine::Task<> Present(bool animate) override;

    engine::Event<const SongAchievementRecords&> moreButtonClicked;  // without a listener there is no such button

private:
    SongAchievementRecords records_;
};

}  // namespace Durazi
