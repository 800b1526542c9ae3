// The picture that detectors analyse, and how it was cut out of the camera's.
#pragma once
#include <opencv2/core/mat.hpp>

namespace Lumora {

enum class FrameSpace {
    Raw,      // as the frame source delivers it: the bottom row first
    Process,  // cropped, resized and flipped upright for the detectors
    Display   // the part that is shown on screen
};

class ProcessFrame {
public:
    // Rectangles are in pixels of the raw frame, y along its rows.
    struct TransformInfo {
        cv::Rect defaultProcessFrameCrop;  // what the viewport asked for; may reach outside the frame
        cv::Rect processFrameCrop;         // what was cut out
        cv::Size2d rawFrameSize;
        cv::Size2d processFrameSize;  // the crop was resized to it
        bool processFrameFlipH = false, processFrameFlipV = false;
        cv::Rect displayFrameCrop;
        cv::Size2d displayFrameSize;
        bool displayFrameFlipH = false, displayFrameFlipV = false;

        static TransformInfo DefaultInfo(const cv::Mat& frame);  // analysed and shown as it is
    };

    cv::Mat frame;  // RGBA. The source reuses its pixels for the next frame: who needs them longer copies them
    TransformInfo transformInfo;

    static ProcessFrame FromRawFrame(const cv::Mat& frame);  // shares the pixels
    void CopyTo(ProcessFrame& other) const;                  // copies them
};

}  // namespace Lumora
