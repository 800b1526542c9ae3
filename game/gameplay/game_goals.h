// Follows a chapter's goals while its song is played. They are player 1's.
#pragma once
#include "game/gameplay/goal_state.h"

namespace Durazi {

class GameEngineManager;
class OnePlayerGameEngine;
struct GameplayConfig;

class GameGoalController final : public engine::Component {
public:
    engine::Ref<GameEngineManager> gameEngineManager;
    float exerciseStatsPollingTimeInterval = 0.2f;  // seconds

    void InitializeWithGoals(const GameplayConfig& gameplayConfig);  // throws for an unknown type of goal
    void MakeFinalVerdictForAllGoalsWhenEndingGame(bool wholeSongFinish);

    bool IsInitialized() const { return isInitialized_; }
    const std::vector<const GoalConfig*>& Goals() const { return goals_; }  // in the chapter's order
    const std::map<GoalType, std::shared_ptr<GoalState>>& GoalStateByGoal() const { return stateByGoal_; }

    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnUpdate() override;

private:
    // Lets the states of this kind look at player 1.
    template <class Kind, class Source>
    void UpdateGoalStates(void (Kind::*pull)(const Source&), engine::Ref<Source> OnePlayerGameEngine::* source);
    void UpdateLifeBasedGoalStates();
    void UpdateStatsBasedGoalStates();
    void UpdateExerciseStatsBasedGoalStates();

    std::vector<const GoalConfig*> goals_;
    std::map<GoalType, std::shared_ptr<GoalState>> stateByGoal_;
    bool isInitialized_ = false;
    double lastExerciseStatsPollTime_ = 0;
};

}  // namespace Durazi
