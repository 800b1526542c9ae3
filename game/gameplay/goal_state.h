// What has become of a chapter's goals in a play. The states outlive the play's scene, so they hold nothing of it.
#pragma once
#include "engine/async/event.h"
#include "game/content/config/book_info.h"

namespace Durazi {

class GameStatsController;
class LifeController;

enum class GoalStateType { InProgress, Failed, Done };

class GoalState {
public:
    virtual ~GoalState() = default;
    static std::shared_ptr<GoalState> CreateState(const GoalConfig& goalConfig);  // throws for an unknown type

    engine::Event<> StateVerdictChanged, StateValueChanged;

    GoalStateType Type() const { return type_; }
    void SetType(GoalStateType type);
    void AnnounceValueChanged() const { StateValueChanged.Raise(); }

    virtual void MakeFinalVerdictWhenEndingGame(bool /*wholeSongFinish*/) {}
    void LogStateForDebugging() const;
    virtual std::string StringInGoalUI() const = 0;
    virtual bool ShouldShowInGoalUI() const { return true; }

protected:
    virtual std::string Report() const = 0;  // for the log
    bool IsInProgress() const { return type_ == GoalStateType::InProgress; }

private:
    GoalStateType type_ = GoalStateType::InProgress;
};

// From where a state gets its value.
class StatsBasedGoalState {  // after each verdict on a note
public:
    virtual ~StatsBasedGoalState() = default;
    virtual void PullDataFromStatsController(const GameStatsController& gameStatsController) = 0;
};
class LifeBasedGoalState {
public:
    virtual ~LifeBasedGoalState() = default;
    virtual void PullDataFromLifeController(const LifeController& lifeController) = 0;
};
class ExerciseStatsBasedGoalState {  // a few times a second
public:
    virtual ~ExerciseStatsBasedGoalState() = default;
    virtual void PullDataFromStatsController(const GameStatsController& gameStatsController) = 0;
};

template <class X>
class XValueGoalState : public GoalState {
public:
    explicit XValueGoalState(X target) : targetXValue(target) {}
    const X targetXValue;
    X value = 0;
    void SetValue(X newValue) {
        value = newValue;
        AnnounceValueChanged();
    }
};
using IntXValueGoalState = XValueGoalState<int>;
using FloatXValueGoalState = XValueGoalState<float>;

class MaxComboXGoalState final : public IntXValueGoalState, public StatsBasedGoalState {
public:
    using XValueGoalState::XValueGoalState;
    void PullDataFromStatsController(const GameStatsController& stats) override;
    std::string StringInGoalUI() const override;
    std::string Report() const override;
};

class GradeGoalState final : public GoalState, public StatsBasedGoalState {
public:
    explicit GradeGoalState(GameStatsGrade target) : targetGrade(target) {}
    const GameStatsGrade targetGrade;
    GameStatsGrade grade = GameStatsGrade::None;  // the best that can still be reached
    void PullDataFromStatsController(const GameStatsController& stats) override;
    std::string StringInGoalUI() const override;
    std::string Report() const override;
};

class NoMoreThanXMissGoalState final : public IntXValueGoalState, public StatsBasedGoalState {
public:
    using XValueGoalState::XValueGoalState;
    void PullDataFromStatsController(const GameStatsController& stats) override;
    std::string StringInGoalUI() const override;
    std::string Report() const override;
};

class BurnXKCalGoalState final : public FloatXValueGoalState, public ExerciseStatsBasedGoalState {
public:
    using XValueGoalState::XValueGoalState;
    void PullDataFromStatsController(const GameStatsController& stats) override;
    void MakeFinalVerdictWhenEndingGame(bool wholeSongFinish) override;
    std::string StringInGoalUI() const override;
    std::string Report() const override;
};

// Life is a share of the gauge.
class FinishWithXLifeGoalState final : public FloatXValueGoalState,
                                       public LifeBasedGoalState,
                                       public StatsBasedGoalState {
public:
    using XValueGoalState::XValueGoalState;
    void PullDataFromLifeController(const LifeController& life) override;
    void PullDataFromStatsController(const GameStatsController& stats) override;
    std::string StringInGoalUI() const override;
    std::string Report() const override;
};

class FinishSongGoalState final : public GoalState, public StatsBasedGoalState {
public:
    void PullDataFromStatsController(const GameStatsController& stats) override;
    std::string StringInGoalUI() const override { return {}; }
    bool ShouldShowInGoalUI() const override { return false; }
    std::string Report() const override;
};

// The longest combo as a share of all notes.
class MaxComboXPercentGoalState final : public FloatXValueGoalState, public StatsBasedGoalState {
public:
    using XValueGoalState::XValueGoalState;
    void PullDataFromStatsController(const GameStatsController& stats) override;
    std::string StringInGoalUI() const override;
    std::string Report() const override;
};

// The accuracy that can still be reached, in percent.
class XAccuracy100GoalState final : public FloatXValueGoalState, public StatsBasedGoalState {
public:
    using XValueGoalState::XValueGoalState;
    void PullDataFromStatsController(const GameStatsController& stats) override;
    std::string StringInGoalUI() const override;
    std::string Report() const override;
};

}  // namespace Durazi
