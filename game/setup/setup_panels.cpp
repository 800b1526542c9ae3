#include "game/setup/setup_panels.h"

#include "engine/ui/canvas.h"
#include "engine/ui/text.h"
#include "game/content/edition_behaviour.h"
#include "game/core/localization.h"

template struct engine::Registered<Durazi::PositionSetupPanel>;
template struct engine::Registered<Durazi::GameplayWarningPanel>;

namespace Durazi {

using Lumora::SetupIssueType;

static void ShowOnCard(engine::Text& label, const std::string& text) {
    label.text = text;
    label.GetNode().Parent()->SetActive(!text.empty());
}

// ---- before a song

void PositionSetupPanel::Fields(engine::FieldList& f) {
    FIELDS(f, centerMessage);
}

void PositionSetupPanel::Initialize(engine::Ref<IPositionSetupPanelControl> aControl) {
    control_ = aControl;
    ShowCenterMessage("setup_instruction_preparing");
}

// The page comes again, and what it said last was for another moment.
void PositionSetupPanel::OnEnable() {
    if (control_) ShowCenterMessage("setup_instruction_preparing");
}

void PositionSetupPanel::ShowCenterMessage(const std::string& key, const char* way) {
    const int players = control_->PositionSetupPanelShouldShowReadyMessage() ? 2 : 1;
    ShowOnCard(*centerMessage, key.empty() ? key : TableNameMethods::GetLocalizedString(key, players, way));
}

static const char* KeyOf(SetupIssueType issue, bool showsReady) {
    using enum SetupIssueType;
    switch (issue) {
        case None:
            return showsReady ? "setup_instruction_ready" : "";
        case NoPose:
            return "setup_instruction_no_player";
        case ChestTooLow:
            return EditionBehaviour::UseMacOrPcBehaviour() ? "setup_instruction_camera_tilt_down"
                                                           : "setup_instruction_stand_up_or_use_lower_table";
        case ChestTooLeft:
        case ChestTooRight:
        case NotAtCenter:
            return "setup_instruction_move_to_center";
        case TooFar:
        case TooFarInProcessFrame:
            return "setup_instruction_move_closer";
        case ChestTooHigh:
            if (EditionBehaviour::UseMacOrPcBehaviour()) return "setup_instruction_camera_tilt_up";
            [[fallthrough]];
        case TooClose:
        case TooCloseInProcessFrame:
            return "setup_instruction_step_back";
    }
    throw std::out_of_range("issue");
}

void PositionSetupPanel::HandleSetupDetection(const Lumora::SetupDetection& detection) {
    if (!control_->PositionSetupPanelShouldHandleSetupDetection()) return;
    if (control_->PositionSetupPanelInPreparing()) return ShowCenterMessage("setup_instruction_preparing");
    if (!detection.hasEnoughData) return;  // as for a moment when somebody comes: what they have read last stays
    if (detection.currentIssue == SetupIssueType::NoPose && isPartnerSeen)
        return ShowCenterMessage("setup_instruction_no_partner");
    std::string key = KeyOf(detection.currentIssue, control_->PositionSetupPanelShouldShowReadyMessage());
    if (detection.isOneOfTwo && key == "setup_instruction_move_to_center")
        key = isLesson ? "setup_instruction_one_learns" : "setup_instruction_one_of_two";
    ShowCenterMessage(key, detection.isLeftOfMiddle ? "→" : "←");
}

// ---- during the song

void GameplayWarningPanel::Fields(engine::FieldList& f) {
    FIELDS(f, leftRed, rightRed, upRed, downRed, fullRed, warningMessage, redWarningAlphaChangeSpeed);
}

void GameplayWarningPanel::Initialize(engine::Ref<IGameplayWarningPanelExternalControl> aExternalControl) {
    externalControl_ = aExternalControl;
    ShowWarningMessage("");
}

void GameplayWarningPanel::ShowWarningMessage(const std::string& text) {
    ShowOnCard(*warningMessage, text);
}

// Unlike the page before the song it knows no middle.
static std::pair<std::string, RedWarningType> WarningFor(SetupIssueType issue) {
    using enum SetupIssueType;
    switch (issue) {
        case None:
        case NotAtCenter:
            return {"", RedWarningType::None};
        case ChestTooLeft:
            return {"setup_instruction_step_right", RedWarningType::Left};
        case ChestTooRight:
            return {"setup_instruction_step_left", RedWarningType::Right};
        case ChestTooHigh:  // before the song the camera was right: they have come nearer
            return {"setup_instruction_step_back", RedWarningType::Full};
        case ChestTooLow:
            if (EditionBehaviour::UseTvBehaviour() && !EditionBehaviour::UseMacOrPcBehaviour())
                return {"setup_instruction_step_back", RedWarningType::Full};
            break;
        default:
            break;
    }
    return {KeyOf(issue, false), RedWarningType::Full};
}

void GameplayWarningPanel::HandleSetupDetection(const Lumora::SetupDetection& detection) {
    const bool isShown = externalControl_->GameplayWarningPanelShouldDisplaySetupIssue();
    const SetupIssueType issue = isShown ? detection.currentIssue : SetupIssueType::None;
    if (issue == prevIssue_) return;
    const auto [key, red] = WarningFor(issue);
    ShowWarningMessage(key.empty() ? key : TableNameMethods::GetLocalizedString(key));
    curRedWarningType_ = red;
    prevIssue_ = issue;
}

void GameplayWarningPanel::OnUpdate() {
    if (!externalControl_ || !externalControl_->GameplayWarningPanelShouldUpdateRedWarning()) return;
    const float change = redWarningAlphaChangeSpeed * float(engine::Frames().Delta());
    using enum RedWarningType;
    for (auto& [type, red] :
         {std::pair(Left, leftRed), {Right, rightRed}, {Up, upRed}, {Down, downRed}, {Full, fullRed}})
        red->alpha = std::clamp(red->alpha + (type == curRedWarningType_ ? change : -change), 0.f, 1.f);
}

}  // namespace Durazi
