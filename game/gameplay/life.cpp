#include "game/gameplay/life.h"

#include <cmath>
#include <stdexcept>

#include "engine/base/format.h"
#include "game/core/debug_settings.h"
#include "game/gameplay/game_stats.h"

template struct engine::Registered<Durazi::LifeController>;

namespace Durazi {

void LifeController::Initialize(int index, GameStatsController& stats) {
    playerIndex = index;
    stats.NoteEventReceived.Add(*this,
                                [this](GameStatsController&, const NoteEvent& event) { ReceiveNoteEvent(event); });
}

void LifeController::StartRunningIfNeeded(const DebugSettings& switches) {
    if (!lifeSystemEnabled) return;
    missLifeDeduction = switches.lifeBarDamageSpeed;
    perfectLifeAddition = switches.lifeBarRecoverySpeed;
    goodLifeAddition = perfectLifeAddition / 2;
    LifeChanged.Raise(*this);
}

std::string LifeController::ToPercentage(float lifeValue) {
    return engine::Format("{0}%", std::lround(lifeValue * 100));
}

void LifeController::ReceiveNoteEvent(const NoteEvent& event) {
    if (!lifeSystemEnabled) return;
    switch (event.grade) {
        case NoteGrade::None:
            return AddLife(-missLifeDeduction);
        case NoteGrade::Good:
            return AddLife(goodLifeAddition);
        case NoteGrade::Perfect:
            return AddLife(perfectLifeAddition);
    }
    throw std::out_of_range("grade");
}

void LifeController::AddLife(float offset) {
    lifeValue_ = std::clamp(lifeValue_ + offset, 0.f, 1.f);
    if (lifeValue_ < 1e-9f) Died.Raise(*this);
    LifeChanged.Raise(*this);
}

}  // namespace Durazi
