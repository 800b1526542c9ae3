// A player's life gauge.
#pragma once
#include "engine/objects/scene.h"

namespace Durazi {

class DebugSettings;
class GameStatsController;
struct NoteEvent;

// Full at first. Misses drain it, hits refill it a little; without the life system it never changes.
class LifeController final : public engine::Component {
public:
    float missLifeDeduction = 0, goodLifeAddition = 0, perfectLifeAddition = 0;
    bool lifeSystemEnabled = false;
    int playerIndex = 0;
    engine::Event<LifeController&> Died;  // again for every miss on an empty gauge
    engine::Event<LifeController&> LifeChanged;

    void Initialize(int playerIndex, GameStatsController& stats);
    void StartRunningIfNeeded(const DebugSettings& switches);
    bool ShouldEnableLifeSystem() const { return lifeSystemEnabled; }
    float LifeValue() const { return lifeValue_; }     // 0 to 1
    static std::string ToPercentage(float lifeValue);  // "84%"
    void AddLife(float offset);

private:
    void ReceiveNoteEvent(const NoteEvent& event);
    float lifeValue_ = 1;
};

}  // namespace Durazi
