// From the raw frame of a source to the process frame of the detectors. Plain functions for any thread: all they depend
// on is passed in.
#pragma once
#include "engine/objects/geometry.h"
#include "game/tracking/process_frame.h"

namespace Lumora {

// Read on the main thread when a frame arrives there, or once a frame for the worker.
struct ConversionSettings {
    float aspectRatio = 16.f / 9;
    std::vector<engine::vec3> adjustments;  // see FrameViewport
    int processFrameShorterEdgeLength = 0;
    cv::Rect overrideProcessFrameCrop;    // without height: the viewport counts
    bool flipH = false, flipV = true;     // from the raw frame to the process frame
    std::optional<cv::Rect> displayCrop;  // instead of the viewport, told like the displayed picture
};

constexpr int kMinProcessFrameShorterEdgeLength = 144;
cv::Size ComputeProcessFrameSize(cv::Size2d rawFrameSize, int processFrameShorterEdgeLength, float aspectRatio);

// The part of the raw frame that is shown on screen; may reach outside it.
cv::Rect GeneratePreviewCrop(cv::Size rawFrameSize, const ConversionSettings& settings);

// Reuses the pixels of `processFrame`.
void ConvertFrame(const cv::Mat& rawFrame, const ConversionSettings& settings, ProcessFrame& processFrame);

}  // namespace Lumora
