// Decides which part of the camera picture the next process frames show, so that the players fill the pose network's
// input.
#pragma once
#include "game/bodypose/body_pose_detection.h"
#include "game/tracking/motion/histories.h"

namespace Lumora {

class GameViewportController;

class BodyPoseDetectionViewportController {
public:
    // How much room a body needs around its chest.
    enum class PlayerBodyRangeType { HalfBody, FullBody, FullBodyWithoutHandsOverHead, Custom };
    enum class PlayerTrackingStrategy { TrackYAndScale, TrackXYAndScale };  // without x: equal margins left and right

    struct Config {
        bool useDetectionViewport = true;
        double paddingWhenGvpIsSet = 0;  // on each side, in widths and heights of the game viewport
        bool decoupleFromGvp = false;    // ignore the game viewport
        PlayerBodyRangeType playerBodyRangeType = PlayerBodyRangeType::HalfBody;
        PlayerTrackingStrategy playerTrackingStrategy = PlayerTrackingStrategy::TrackYAndScale;
        float smoothTimeWindow = 1;  // seconds
        float customLeftMarginInInches = 0, customRightMarginInInches = 0, customTopMarginInInches = 0,
              customBottomMarginInInches = 0;
        float minDetectionViewportToRawFrameRatio = 0;

        void Fields(engine::FieldList& f);
    };

    void Initialize(const Config& config);
    // In pixels of the raw frame.
    cv::Rect GenerateProcessFrameCrop(const BodyPoseDetection& detection, const GameViewportController& gameViewport);

private:
    // From the edges of the raw frame to what the players need. Its rows begin at the bottom of the picture.
    struct Margins {
        int left, right, low, high;
    };
    struct Inches {
        float left, right, top, bottom;
    };
    Inches GetPlayerBodyRangeConfig() const;
    void UpdateTargetMarginHistory(const BodyPoseDetection& detection);
    cv::Rect AroundGameViewport(const cv::Rect& viewport, cv::Size frame, float aspectRatio) const;
    cv::Rect AroundPlayers(const cv::Rect& defaultCrop, cv::Size frame, float aspectRatio) const;

    Config config_;
    bool gvpIsSet_ = false;
    FloatHistory leftHistory_{1}, rightHistory_{1}, lowHistory_{1}, highHistory_{1};
};

}  // namespace Lumora
