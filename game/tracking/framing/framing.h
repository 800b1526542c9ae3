// What the framing of the players takes from detections and from the scene.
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

// How a scene frames its players. Spaces are inches of body around each chest.
struct GameViewportConfig {
    engine::Ref<Detector> detectorForGameViewportInput = {};  // its results frame the players
    bool overridePreviouslySetValues = false;                 // also those that code has set
    int targetSpaceBelowCenter = 0, targetSpaceAboveCenter = 0, targetHorizontalSpaceFromCenter = 0;
    int minSpaceBelowCenter = 0, minSpaceAboveCenter = 0, minHorizontalSpaceFromCenter = 0;
    bool trackHorizontally = true;
    void Fields(engine::FieldList& f) {
        FIELDS(f, Optional(detectorForGameViewportInput), overridePreviouslySetValues, targetSpaceBelowCenter,
               targetSpaceAboveCenter, targetHorizontalSpaceFromCenter, minSpaceBelowCenter, minSpaceAboveCenter,
               minHorizontalSpaceFromCenter, trackHorizontally);
    }
};

}  // namespace Lumora
