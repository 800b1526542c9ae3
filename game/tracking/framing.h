// What the framing of the players takes from detections and gives to the camera pipeline. Main thread.
#pragma once
#include "game/tracking/detector.h"

namespace Lumora {

// A detection whose players can be framed.
class IGameViewportInput {
public:
    virtual ~IGameViewportInput() = default;
    // A copy whose poses are in pixels of the raw frame. It also is an IHasCentersForGameViewport and an
    // IHasDepthsForGameViewport.
    virtual std::shared_ptr<IGameViewportInput> GetObjectTransformedForGameViewport() const = 0;
    virtual const ProcessFrame::TransformInfo& GetProcessFrameTransformInfo() const = 0;
};
class IHasCentersForGameViewport {
public:
    virtual ~IHasCentersForGameViewport() = default;
    virtual std::optional<engine::vec2> GetCenter(int playerIndex) const = 0;  // the chest
};
class IHasDepthsForGameViewport {
public:
    virtual ~IHasDepthsForGameViewport() = default;
    // The share of the frame's height that an inch of this player covers: of the raw frame, or of the detection's own.
    virtual std::optional<double> GetFramePerInch(int playerIndex, bool rawFrame) const = 0;
};
using GameViewportInputEvent = engine::Event<const std::shared_ptr<IGameViewportInput>&>;

// A detector that produces such detections.
class IGameViewportCompatible {
public:
    virtual ~IGameViewportCompatible() = default;
    GameViewportInputEvent captureGameViewportInput;
};

enum class GameViewportDisplayStrategy { None, DrawRect, CropFrame };

// The framing as the camera pipeline and the detectors see it. Until a controller sets it, nothing is framed.
struct GameViewportState {
    bool isActive = false;  // consumers apply the viewport
    bool isTracking = false;
    std::optional<cv::Rect> viewport;  // pixels of the raw frame
    GameViewportDisplayStrategy displayStrategy = GameViewportDisplayStrategy::CropFrame;
    bool useGameViewportForPlayerTracking = false;
    bool useDetectionViewportForPlayerTracking = false;
    std::shared_ptr<IGameViewportInput> lastDetection;
    int targetSpaceBelowCenter = 0;  // inches of body that the viewport shall hold below each chest
    engine::Event<bool> isTrackingChanged;

    bool IsSet() const { return !isTracking && viewport; }
    bool ShouldUseGameViewportForPlayerTracking() const {
        return viewport && (!isTracking || useGameViewportForPlayerTracking);
    }
};

}  // namespace Lumora
