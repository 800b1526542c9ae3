// The player framing of the process, as far as others read it, and what it is fed with. Main thread.
#pragma once
#include "engine/objects/geometry.h"
#include "game/tracking/process_frame.h"

namespace Lumora {

class IGameViewportInput {
public:
    virtual ~IGameViewportInput() = default;
    // A copy whose coordinates are those of the raw frame.
    virtual std::shared_ptr<const IGameViewportInput> GetObjectTransformedForGameViewport() const = 0;
    virtual const ProcessFrame::TransformInfo& GetProcessFrameTransformInfo() const = 0;
};

class IHasCentersForGameViewport {
public:
    virtual ~IHasCentersForGameViewport() = default;
    virtual std::optional<engine::vec2> GetCenter(int playerIndex) const = 0;
};

class IHasDepthsForGameViewport {
public:
    virtual ~IHasDepthsForGameViewport() = default;
    // How much of the frame's height an inch of the player covers.
    virtual std::optional<double> GetFramePerInch(int playerIndex, bool rawFrame) const = 0;
};

// A detector that feeds the game viewport.
class IGameViewportCompatible {
public:
    virtual ~IGameViewportCompatible() = default;
    engine::Event<const std::shared_ptr<const IGameViewportInput>&> captureGameViewportInput;
};

class GameViewportController {
public:
    static GameViewportController& Shared();

    cv::Rect viewport;        // in pixels of the raw frame; empty: none
    bool isActive = false;    // others apply the viewport only while this is set
    bool isTracking = false;  // it still follows the players
    bool useGameViewportForPlayerTracking = false, useDetectionViewportForPlayerTracking = false;

    bool IsSet() const { return !isTracking && !viewport.empty(); }
    bool ShouldUseGameViewportForPlayerTracking() const {
        return !viewport.empty() && (!isTracking || useGameViewportForPlayerTracking);
    }
};

}  // namespace Lumora
