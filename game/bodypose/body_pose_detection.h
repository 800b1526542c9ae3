// What the game learns from one camera picture: every player's pose. Made and read on the main thread.
#pragma once
#include "game/bodypose/pose_result.h"
#include "game/tracking/data_packet.h"
#include "game/tracking/detector.h"
#include "game/tracking/framing/framing.h"

namespace Lumora {

// What the coordinates count: pixels of the displayed picture (y down); or shares of its width and height, or of its
// height alone (both with y up).
enum class CoordinateSpace { DisplayFrame, Normalize, AspectNormalize };

class BodyPoseDetection : public CvDetection,
                          public IGameViewportInput,
                          public IHasCentersForGameViewport,
                          public IHasDepthsForGameViewport,
                          public IDataPacketReaderWriter {
public:
    PlayerPoses playerPoseByPlayerIndex;
    double runningTimeInSeconds = 0;  // from the arrival of the picture to this record
    CoordinateSpace coordinateSpace = CoordinateSpace::DisplayFrame;
    std::shared_ptr<const BodyPoseResult> rawBodyPoses;  // everybody in the picture

    const PlayerPose* GetPlayerPose(int playerIndex) const;  // null when that player was not found
    int NumOfPlayers() const { return int(playerPoseByPlayerIndex.size()); }
    int NumDetectedPlayers() const;
    float FrameAspectRatio() const { return frameSize.x / frameSize.y; }
    // Players share the width of what the detectors see. The middle of a player's share, in pixels of the displayed
    // picture.
    float CenterOnProcessFrame(int playerIndex) const;

    // What others were told about is not changed any more: who wants to change it takes a copy. Pictures are shared.
    virtual std::shared_ptr<BodyPoseDetection> Clone() const { return std::make_shared<BodyPoseDetection>(*this); }

    // Each present player's left and right wrist, empty where not detected. True when all are.
    struct Wrists {
        std::optional<engine::vec2> left, right;
    };
    bool GetPoseWristsAndVerifyAllDetected(std::vector<Wrists>& wrists, bool normalized) const;

    std::shared_ptr<IGameViewportInput> GetObjectTransformedForGameViewport() const override;
    const ProcessFrame::TransformInfo& GetProcessFrameTransformInfo() const override { return transformInfo; }
    std::optional<engine::vec2> GetCenter(int playerIndex) const override;
    std::optional<double> GetFramePerInch(int playerIndex, bool rawFrame) const override;

    // The bytes hold the present players only. Reading damaged ones throws.
    void Write(DataPacketWriter& writer) const override;
    void Read(DataPacketReader& reader) override;
};

namespace BodyPoseNormalizer {
// Into Normalize or AspectNormalize, in place.
void Normalize(CoordinateSpace mode, BodyPoseDetection& detection);
}  // namespace BodyPoseNormalizer

}  // namespace Lumora
