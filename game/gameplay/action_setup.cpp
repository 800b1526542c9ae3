#include "game/gameplay/action_setup.h"

#include "game/bodypose/motion_detectors.h"
#include "game/gameplay/note_effects.h"
#include "game/gameplay/toggle_state.h"

template struct engine::Registered<Durazi::ActionSetupController>;
template struct engine::Registered<Durazi::CatchActionSetupController>;
template struct engine::Registered<Durazi::SlashActionSetupController>;
template struct engine::Registered<Durazi::ActionSetupManager>;

namespace Durazi {

// ---- one player's step

void ActionSetupController::Fields(engine::FieldList& f) {
    FIELDS(f, effectPlayers, directionalMotionDetectors);
}

void ActionSetupController::Initialize(int playerIndex,
                                       engine::Ref<Lumora::BodyPoseDetectionManager> bodyPoseDetectionManager,
                                       engine::Ref<GameEffectController> effectController) {
    for (auto& player : effectPlayers) player->SetGameEffectController(effectController);
    for (auto& detector : directionalMotionDetectors) {
        detector->playerIndex = playerIndex;
        detector->bodyDetector = bodyPoseDetectionManager;
    }
}

void ActionSetupController::AnnounceSetupSucceed() {
    isFinished_ = true;
    SetupSucceed.Raise();
}

// ---- two notes

void PracticeNotesController::ShowNotes(bool areShown) {
    for (auto* note : {&left_, &right_}) note->note->SetActive(areShown);
}

void PracticeNotesController::StartRunning() {
    ActionSetupController::StartRunning();
    ShowNotes(true);
}

void PracticeNotesController::StopRunning() {
    ActionSetupController::StopRunning();
    isSetupDone_ = left_.hasExploded = right_.hasExploded = false;
    ShowNotes(false);
}

void PracticeNotesController::AnnounceSetupSucceed() {
    isSetupDone_ = true;
    ShowNotes(false);
    ActionSetupController::AnnounceSetupSucceed();
}

void PracticeNotesController::ExplodeIfHit(PracticeNote& note) {
    if (note.hasExploded || !note.state->IsFullProgress()) return;
    note.hasExploded = true;
    note.note->SetActive(false);
    note.effectPlayer->GetNode().SetActive(true);
    PlayBurst(note);
}

void PracticeNotesController::OnUpdate() {
    if (!isRunning_ || isSetupDone_) return;
    ExplodeIfHit(left_);
    ExplodeIfHit(right_);
    if (left_.hasExploded && right_.hasExploded) AnnounceSetupSucceed();
}

void CatchActionSetupController::Fields(engine::FieldList& f) {
    ActionSetupController::Fields(f);
    f("leftTouchState", left_.state)("rightTouchState", right_.state);
    f("leftNoteForCatch", left_.note)("rightNoteForCatch", right_.note);
    f("leftNoteEffectPlayer", left_.effectPlayer)("rightNoteEffectPlayer", right_.effectPlayer);
}
void CatchActionSetupController::PlayBurst(const PracticeNote& note) {
    note.effectPlayer->PlayHitEffect(NoteHitDirection::Undefined);
}

void SlashActionSetupController::Fields(engine::FieldList& f) {
    ActionSetupController::Fields(f);
    f("leftSlashDownState", left_.state)("rightSlashDownState", right_.state);
    f("leftNoteForSlash", left_.note)("rightNoteForSlash", right_.note);
    f("leftNoteEffectPlayer", left_.effectPlayer)("rightNoteEffectPlayer", right_.effectPlayer);
}
void SlashActionSetupController::PlayBurst(const PracticeNote& note) {
    note.effectPlayer->GetNode().SetWorldPosition(note.note->WorldPosition());
    note.effectPlayer->PlayHitEffect(NoteHitDirection::Down);
}

// ---- all players

void ActionSetupManager::AddController(ActionSetupController& controller) {
    actionSetupControllers_.push_back(controller);
    controller.SetupSucceed.Add(*this, [this] {
        if (std::ranges::all_of(actionSetupControllers_, [](auto& each) { return each->Finished(); }))
            SetupSucceed.Raise();
    });
}
void ActionSetupManager::StartRunning() {
    for (auto& controller : actionSetupControllers_) controller->StartRunning();
}
void ActionSetupManager::StopRunning() {
    for (auto& controller : actionSetupControllers_) controller->StopRunning();
}

}  // namespace Durazi
