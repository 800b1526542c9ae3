// The badges that a play has earned.
#pragma once
#include "game/gameplay/end_game_info.h"
#include "game/shell/view.h"

namespace Durazi {

class AchievementsDrillInView final : public SimpleCanvasView {
public:
    void InitializeSummary(std::shared_ptr<const EndGameInfo> endGameInfo) { endGameInfo_ = std::move(endGameInfo); }

    ViewIdentifier Identifier() const override { return ViewIdentifier::AchievementsDrillIn; }
    ControlConfig Controls() const override { return ControlConfig::Confirm | ControlConfig::StarCount; }

private:
    std::shared_ptr<const EndGameInfo> endGameInfo_;
};

}  // namespace Durazi
