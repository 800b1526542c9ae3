// Measures by ear how late the player hears the game: a dot crosses a track and a click sounds, and the player moves a
// marker to where the dot is then.
#pragma once
#include "game/menus/settings/gameplay_settings_model.h"
#include "game/shell/view.h"
#include "game/ui/navigation/view_navigation.h"

namespace engine {
class Button;
class Graphic;
class Text;
}  // namespace engine

namespace Durazi {

class RepeatableButton;

class GameplaySettingsCalibrationView final : public SimpleCanvasView {
public:
    using ViewModel = PlayerPreferenceViewModel;

    engine::Ref<engine::Text> deviceTypeLabel, latencyLabel;  // the latency in milliseconds
    engine::Ref<engine::Graphic> dotImage;
    // The marker moves twice as fast in its rectangle as the dot does in its own. So the marker's is half as wide.
    engine::Ref<engine::Node> targetTransform;
    engine::Ref<engine::SoundSource> audioSource;    // plays the click
    float dotAnchorMinY = .3f, dotAnchorMaxY = .7f;  // of the track's height
    float basePeriod = 2;                            // seconds from one end of the track to the other
    float overflowSpan = .5f;                        // how far the dot runs beyond both ends, in widths of the track
    float increment = .005f;                         // seconds, as are the next two
    float minimumDelay = -.5f, maximumDelay = .5f;
    engine::Ref<RepeatableButton> minusButton, plusButton;
    engine::Ref<engine::Button> confirmButton;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnUpdate() override;

    void Initialize(std::shared_ptr<ViewModel> viewModel);
    engine::Event<> ConfirmButtonClicked;  // the view leaves after it

    ViewIdentifier Identifier() const override { return ViewIdentifier::SettingsCalibration; }
    ControlConfig Controls() const override { return ControlConfig::Reset; }
    engine::Ref<engine::SoundSource> BackgroundAudioSource() override { return audioSource; }
    Durazi::AudioChannelIndexer AudioChannelIndexer() override { return channelIndexer_; }
    bool OnControlButton(TopLevelControlPanel::ButtonKind kind) override;

private:
    float Period() const { return basePeriod * (2 * overflowSpan + 1); }  // seconds of one sweep
    void MoveDot(float part);
    void ScheduleClick(double timeInSweep);
    void ShowDelay();
    double Delay() const;
    void SetDelay(float seconds);
    void Confirm();

    std::shared_ptr<ViewModel> viewModel_;
    std::optional<double> startTime_;  // of the first sweep, in seconds of the game
    bool audioScheduled_ = false;      // for the running sweep
    const std::shared_ptr<engine::Property<int>> channelIndexer_ = std::make_shared<engine::Property<int>>(0);
};

// Left and right move the marker, Enter and Back confirm.
class GameplaySettingsCalibrationKeyResponder final : public KeyResponder {
public:
    engine::Ref<RepeatableButton> minusButton, plusButton;
    engine::Ref<engine::Button> confirmButton;
    void Fields(engine::FieldList&) override;

    NavigationResult HandleNavigation(NavigationKey key) override;
    void HandleEnter() override;
    void HandleBack() override { HandleEnter(); }
};

}  // namespace Durazi
