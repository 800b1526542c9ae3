// How the player stands among all, and what they have done.
#pragma once
#include "game/shell/view.h"

namespace Durazi {

class LeaderboardView final : public SimpleCanvasView {
public:
    void Initialize() {}

    ViewIdentifier Identifier() const override { return ViewIdentifier::Leaderboard; }
    ControlConfig Controls() const override { return ControlConfig::Back; }
};

class BadgeView final : public SimpleCanvasView {
public:
    ViewIdentifier Identifier() const override { return ViewIdentifier::Badge; }
    ControlConfig Controls() const override { return ControlConfig::Back; }
};

class ActivityTrackerView final : public SimpleCanvasView {
public:
    void Initialize() {}

    ViewIdentifier Identifier() const override { return ViewIdentifier::ActivityTracker; }
    ControlConfig Controls() const override { return ControlConfig::Back; }
};

}  // namespace Durazi
