#include "game/menus/settings/gameplay_settings_calibration_view.h"

#include "engine/sound/sound_source.h"
#include "engine/ui/button.h"
#include "engine/ui/text.h"
#include "game/core/localization.h"
#include "game/core/sfx_manager.h"
#include "game/core/vibration_manager.h"
#include "game/menus/results/number_counter.h"
#include "game/playerdata/analytics_events.h"
#include "game/ui/widgets/game_buttons.h"

template struct engine::Registered<Durazi::GameplaySettingsCalibrationView>;
template struct engine::Registered<Durazi::GameplaySettingsCalibrationKeyResponder>;

namespace Durazi {

void GameplaySettingsCalibrationView::Fields(engine::FieldList& f) {
    SimpleCanvasView::Fields(f);
    FIELDS(f, deviceTypeLabel, latencyLabel, dotImage, targetTransform, audioSource, dotAnchorMinY, dotAnchorMaxY,
           basePeriod, overflowSpan, increment, minimumDelay, maximumDelay, minusButton, plusButton, confirmButton);
}
void GameplaySettingsCalibrationView::OnCreate() {
    SimpleCanvasView::OnCreate();
    dotImage->color.a = 0;
    plusButton->onTrigger.Add(*this, [this] {
        VibrationManager::OnButtonClick();
        SfxManager::Instance()->PlayGeneralIncrease();
        SetDelay(std::clamp(float(Delay()) + increment, minimumDelay, maximumDelay));
    });
    minusButton->onTrigger.Add(*this, [this] {
        VibrationManager::OnButtonClick();
        SfxManager::Instance()->PlayGeneralDecrease();
        SetDelay(std::clamp(float(Delay()) - increment, minimumDelay, maximumDelay));
    });
    confirmButton->clicked.Add(*this, [this] { Confirm(); });
}
void GameplaySettingsCalibrationView::Initialize(std::shared_ptr<ViewModel> viewModel) {
    viewModel_ = std::move(viewModel);
    ForEach(*this, viewModel_->primaryOutputDevice.Values(), [this](OutputDeviceType) { ShowDelay(); }).Forget();
    for (auto& [device, delay] : viewModel_->lanePlaybackDelays)
        ForEach(*this, delay.Changes(), [this](double) { ShowDelay(); }).Forget();
}

// ---- what is seen and heard

void GameplaySettingsCalibrationView::OnUpdate() {
    const double now = engine::Frames().Time();
    if (!startTime_ && !IsActive()) return;
    if (!startTime_) startTime_ = now;
    const double timeInSweep = std::fmod(now - *startTime_, Period());
    const float part = std::clamp(float(timeInSweep) / Period(), 0.f, 1.f);
    MoveDot(part);
    if (IsActive() && part < .5f && !audioScheduled_)
        ScheduleClick(timeInSweep);
    else if (IsActive() && part >= .6f)
        audioScheduled_ = false;
}

void GameplaySettingsCalibrationView::MoveDot(float part) {
    const float x = (2 * overflowSpan + 1) * part - overflowSpan;
    engine::Node& dot = dotImage->GetNode();
    dot.anchorMin = {x, dotAnchorMinY};
    dot.anchorMax = {x, dotAnchorMaxY};
    dotImage->color.a = std::clamp((.5f - std::abs(x - .5f)) / overflowSpan + 1, 0.f, 1.f);
}

// The click comes before the dot reaches the middle by as much as a play always adds to the delay.
void GameplaySettingsCalibrationView::ScheduleClick(double timeInSweep) {
    audioScheduled_ = true;
    const double wait = double(Period()) / 2 - timeInSweep - PlayerPreference::lanePlaybackDelayOffset;
    if (wait >= engine::Sounds().Lead()) audioSource->PlayAt(engine::Sounds().Time() + wait);
}

static const char* TextKeyOf(OutputDeviceType device) {
    using enum OutputDeviceType;
    switch (device) {
        case BluetoothA2dp:
            return "calibration_device_type_bluetooth_a2dp";
        case Headphones:
            return "calibration_device_type_headphones";
        case BluetoothLe:
            return "calibration_device_type_bluetooth_le";
        case Line:
            return "calibration_device_type_line";
        case Hdmi:
            return "calibration_device_type_hdmi";
        case Dock:
            return "calibration_device_type_dock";
        case AirPlay:
            return "calibration_device_type_airplay";
        case Speaker:
            return "calibration_device_type_speaker";
        case Unknown:
            return "calibration_device_type_unknown";
    }
    throw std::out_of_range("device");
}
void GameplaySettingsCalibrationView::ShowDelay() {
    const auto delay = float(Delay());
    deviceTypeLabel->text = TableNameMethods::GetLocalizedString(TextKeyOf(viewModel_->primaryOutputDevice.Get()));
    const float hundredths = std::round(delay * 1e5f) + 0.f;  // never "-0"
    latencyLabel->text = FormatNumber("{0:0.##}", hundredths / 100);
    const float x = 2 / basePeriod * delay + .5f;
    targetTransform->anchorMin = {x, 0};
    targetTransform->anchorMax = {x, 1};
}

// ---- what the player does

double GameplaySettingsCalibrationView::Delay() const {
    return viewModel_->LanePlaybackDelay(viewModel_->primaryOutputDevice.Get()).Get();
}
void GameplaySettingsCalibrationView::SetDelay(float seconds) {
    viewModel_->LanePlaybackDelay(viewModel_->primaryOutputDevice.Get()).Set(seconds);
}
bool GameplaySettingsCalibrationView::OnControlButton(TopLevelControlPanel::ButtonKind kind) {
    if (kind != TopLevelControlPanel::ButtonKind::Reset) return SimpleCanvasView::OnControlButton(kind);
    VibrationManager::OnButtonClick();
    SfxManager::Instance()->PlayGeneralClickWeak();
    SetDelay(0);
    return true;
}
void GameplaySettingsCalibrationView::Confirm() {
    if (!IsActive()) return;
    VibrationManager::OnConfirmation();
    SfxManager::Instance()->PlayGeneralConfirmation();
    AnalyticsManagerSettings::TrackFinishCalibrationSettings(float(Delay()));
    ConfirmButtonClicked.Raise();
    PopSelf().Forget();
}

// ---- the keys

void GameplaySettingsCalibrationKeyResponder::Fields(engine::FieldList& f) {
    KeyResponder::Fields(f);
    FIELDS(f, minusButton, plusButton, confirmButton);
}
NavigationResult GameplaySettingsCalibrationKeyResponder::HandleNavigation(NavigationKey key) {
    const auto [axis, step] = DirectionOf(key);
    if (axis == Halix::KeyboardNavigation::Axis::Vertical) return key;
    (step < 0 ? minusButton : plusButton)->onTrigger.Raise();
    return GetNode();
}
void GameplaySettingsCalibrationKeyResponder::HandleEnter() {
    confirmButton->clicked.Raise();
}

}  // namespace Durazi
