// Which goals of a chapter a play has met, over its result.
#pragma once
#include "game/gameplay/end_game_info.h"
#include "game/shell/view.h"

namespace Durazi {

class ChapterSummaryOverlayView final : public SimpleCanvasView {
public:
    void Initialize(std::shared_ptr<const EndGameInfo> endGameInfo) { endGameInfo_ = std::move(endGameInfo); }

    ViewIdentifier Identifier() const override { return ViewIdentifier::ChapterSummaryOverlay; }
    ControlConfig Controls() const override { return ControlConfig::Confirm; }

private:
    std::shared_ptr<const EndGameInfo> endGameInfo_;
};

}  // namespace Durazi
