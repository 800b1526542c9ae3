// The page that tries a chart before it becomes content: drop or choose an osu! file, hear its song from any moment on,
// and play it from there.
#pragma once
#include <filesystem>

#include "game/content/beatmap/parsed_beatmap.h"
#include "game/shell/view.h"

namespace engine {
class Button;
class CanvasGroup;
class Clip;
class Slider;
class Text;
class TextField;
}  // namespace engine

namespace Durazi {

class FileDialogView;
class GameModeInfo;
struct GameplayConfig;
class SettingsView;

class PreviewerMainView final : public SimpleCanvasView {
public:
    // Under these names the choices stay in the preferences.
    static constexpr const char *selectedPathKey = "last-selected-path", *selectedSkipTime = "last-selected-skip-time",
                                *selectedOffsetTime = "last-selected-offset-time";

    engine::Ref<engine::Text> infoTextArea;
    engine::Ref<engine::TextField> selectedPath;
    engine::Ref<engine::Button> exitButton, browseButton, slashButton, catchButton;
    engine::Asset<GameModeInfo> slashGameModeInfo, catchGameModeInfo;
    engine::Ref<engine::FeedbackSequence> loadingAnimation;
    engine::Ref<engine::CanvasGroup> timeControls;  // holds the next four
    engine::Ref<engine::Button> skipTimePlayButton;
    engine::Ref<engine::Slider> skipTimeSlider;                     // seconds of the song at which it begins
    engine::Ref<engine::TextField> skipTimeLabel, offsetTimeLabel;  // minutes and seconds; seconds
    engine::Ref<engine::SoundSource> audioPlayer;
    engine::Asset<FileDialogView> fileDialogTemplate;
    engine::Asset<SettingsView> settingsViewTemplate;  // none: there is no such button
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnEnable() override;
    void OnStart() override;
    void OnDisable() override;

    ViewIdentifier Identifier() const override { return ViewIdentifier::PreviewerMain; }
    ControlConfig Controls() const override;
    engine::Ref<engine::SoundSource> BackgroundAudioSource() override { return audioPlayer; }
    Durazi::AudioChannelIndexer AudioChannelIndexer() override { return channelIndexer_; }
    void OnBackButton() override;

    void BrowseBeatmap(const std::filesystem::path& existingPath);
    void BeatmapFileSelected(const std::filesystem::path& path);
    void BeatmapFileDropped(const std::vector<std::filesystem::path>& paths);

private:
    struct Chart {
        std::string text;
        BeatmapMetadata metadata;
    };
    static Chart ReadChart(const std::filesystem::path& path);

    void OpenForTyping(engine::TextField& field);
    engine::Task<> AskForFile();
    void HandlePathChanged(const std::string& path);
    engine::Task<> ParseSelectedFile(std::filesystem::path path);
    void TakeSong(engine::Asset<engine::Clip> clip);
    void SetReady(bool canSetTime, bool canStart);
    void SkipTimeChanged();
    void SkipTimePlayButtonClicked();
    void SkipTimeLabelChanged(const std::string& text);
    void OffsetTimeLabelChanged(const std::string& text);
    void SetOffsetTime(float value);
    void HandleSettingsButton();
    void StartGame(const engine::Asset<GameModeInfo>& gameModeInfo);
    engine::Task<> StartTutorial(GameModeType mode);
    void Play(const GameplayConfig& config, float startTime);

    const std::shared_ptr<engine::Property<int>> channelIndexer_ = std::make_shared<engine::Property<int>>(0);
    engine::Property<std::string> typedPath_, typedSkipTime_;
    engine::Property<float> movedSkipTime_;
    std::filesystem::path folderToAsk_;
    std::optional<engine::Task<>> asking_;
    engine::Ref<FileDialogView> fileDialog_;

    unsigned turn_ = 0;  // counts up with every file: only the newest one is of interest
    Chart chart_;
    engine::Asset<engine::Clip> loadedAudioClip_;
    float offsetTime_ = 0;  // seconds, added to each note
    bool isLeaving_ = false;
};

}  // namespace Durazi
