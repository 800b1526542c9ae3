#include "game/tracking/process_frame.h"

namespace Lumora {

ProcessFrame::TransformInfo ProcessFrame::TransformInfo::DefaultInfo(const cv::Mat& frame) {
    TransformInfo info;
    info.defaultProcessFrameCrop = info.processFrameCrop = info.displayFrameCrop = cv::Rect({}, frame.size());
    info.rawFrameSize = info.processFrameSize = info.displayFrameSize = frame.size();
    return info;
}

ProcessFrame ProcessFrame::FromRawFrame(const cv::Mat& frame) {
    return {frame, TransformInfo::DefaultInfo(frame)};
}

void ProcessFrame::CopyTo(ProcessFrame& other) const {
    frame.copyTo(other.frame);
    other.transformInfo = transformInfo;
}

}  // namespace Lumora
