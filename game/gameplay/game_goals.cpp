#include "game/gameplay/game_goals.h"

#include "game/gameplay/game_engine_manager.h"

template struct engine::Registered<Durazi::GameGoalController>;

namespace Durazi {

void GameGoalController::Fields(engine::FieldList& f) {
    FIELDS(f, gameEngineManager, exerciseStatsPollingTimeInterval);
}

void GameGoalController::OnCreate() {
    gameEngineManager->EnginesCreated.Add(*this, [this] {
        // The life gauge listens to the same notes, but since earlier: here it has changed already.
        auto& player = gameEngineManager->FirstPlayerGameEngine();
        player.gameStatsController->NoteEventReceived.Add(
            *this, [this](GameStatsController&, const NoteEvent&) { UpdateStatsBasedGoalStates(); });
        player.lifeController->LifeChanged.Add(*this, [this](LifeController&) { UpdateLifeBasedGoalStates(); });
    });
}

void GameGoalController::InitializeWithGoals(const GameplayConfig& gameplayConfig) {
    stateByGoal_.clear();
    goals_.clear();
    if (gameplayConfig.chapterInfo)
        for (auto& goal : gameplayConfig.chapterInfo->goalConfigs) {
            stateByGoal_[goal->goalType] = GoalState::CreateState(*goal);
            goals_.push_back(goal.get());
        }
    UpdateLifeBasedGoalStates();  // without the life system the gauge stays full and never says so
    isInitialized_ = true;
}

template <class Kind, class Source>
void GameGoalController::UpdateGoalStates(void (Kind::*pull)(const Source&),
                                          engine::Ref<Source> OnePlayerGameEngine::* source) {
    for (auto& [type, state] : stateByGoal_)
        if (auto* wanted = dynamic_cast<Kind*>(state.get()))
            (wanted->*pull)(*(gameEngineManager->FirstPlayerGameEngine().*source));
}
void GameGoalController::UpdateLifeBasedGoalStates() {
    UpdateGoalStates(&LifeBasedGoalState::PullDataFromLifeController, &OnePlayerGameEngine::lifeController);
}
void GameGoalController::UpdateStatsBasedGoalStates() {
    UpdateGoalStates(&StatsBasedGoalState::PullDataFromStatsController, &OnePlayerGameEngine::gameStatsController);
}
void GameGoalController::UpdateExerciseStatsBasedGoalStates() {
    UpdateGoalStates(&ExerciseStatsBasedGoalState::PullDataFromStatsController,
                     &OnePlayerGameEngine::gameStatsController);
}

void GameGoalController::OnUpdate() {
    const double now = engine::Frames().FixedTime();
    if (lastExerciseStatsPollTime_ != 0 && now <= lastExerciseStatsPollTime_ + exerciseStatsPollingTimeInterval) return;
    UpdateExerciseStatsBasedGoalStates();
    lastExerciseStatsPollTime_ = now;
}

void GameGoalController::MakeFinalVerdictForAllGoalsWhenEndingGame(bool wholeSongFinish) {
    UpdateLifeBasedGoalStates();
    UpdateStatsBasedGoalStates();
    UpdateExerciseStatsBasedGoalStates();
    for (auto& [type, state] : stateByGoal_) state->MakeFinalVerdictWhenEndingGame(wholeSongFinish);
}

}  // namespace Durazi
