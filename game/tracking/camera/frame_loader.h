// Makes a picture of a given size from a texture, whatever its shape: cut to fill, turned and flipped.
#pragma once
#include <opencv2/core/mat.hpp>

#include "engine/objects/geometry.h"
#include "engine/objects/object.h"

namespace engine {
class Texture;
}

namespace Lumora {

class FrameLoader {
public:
    FrameLoader(int targetFrameWidth, int targetFrameHeight, int extraRotation = 0, bool shouldMirrorFrame = false,
                bool shouldUnSideDownFrame = false)
        : target_(targetFrameWidth, targetFrameHeight),
          extraRotation_(extraRotation),
          shouldMirror_(shouldMirrorFrame),
          shouldUnSideDown_(shouldUnSideDownFrame) {}

    const cv::Mat& LoadProcessFrame(const engine::Texture& rawTexture);  // valid until the next one

    // `rotationAngle`: clockwise, in quarter turns of 90 degrees.
    static void EditProcessFrame(const cv::Mat& rawFrame, cv::Mat& outputFrame, cv::Size targetFrameSize,
                                 bool shouldMirrorFrame, bool shouldUnSideDownFrame, int rotationAngle);
    // The largest part of the input with this ratio of height to width.
    static cv::Size2d AspectFillSize(double targetHeightWidthRatio, cv::Size2d inputSize);
    static cv::Rect AspectFillRoi(double targetHeightWidthRatio, cv::Size2d inputSize);  // in the middle

private:
    cv::Size target_;
    int extraRotation_;
    bool shouldMirror_, shouldUnSideDown_;
    cv::Mat rawFrame_, outputFrame_;
};

// A choice of frame sizes.
class FrameProviderConfig : public engine::Object {
public:
    void Fields(engine::FieldList&) override;
    engine::vec2 frameSize{640, 360};
    void SetProcessFrameSizeToNext();
};

}  // namespace Lumora
