/*
 * Brings pictures to a wanted size without distorting them: it cuts out the largest middle part of
 * the right shape, scales it, then turns and flips it. LoadProcessFrame does this for textures
 * with the wishes given at construction and reuses its two buffers from call to call.
 */
#include "game/tracking/camera/frame_loader.h"

#include <opencv2/imgproc.hpp>

#include "game/tracking/image_utils.h"

template struct engine::Registered<Lumora::FrameProviderConfig>;

namespace Lumora {

// The ratio is height divided by width. From 1280 by 720, a ratio of 4/3 keeps 540 by 720, and
// AspectFillRoi places it at x = 370.
cv::Size2d FrameLoader::AspectFillSize(double ratio, cv::Size2d input) {
    return {std::min(input.width, input.height / ratio), std::min(input.width * ratio, input.height)};
}

cv::Rect FrameLoader::AspectFillRoi(double ratio, cv::Size2d input) {
    auto rounded = [](double value) { return int(std::nearbyint(value)); };  // halves to even
    const cv::Size2d size = AspectFillSize(ratio, input);
    return {rounded((input.width - size.width) / 2), rounded((input.height - size.height) / 2), rounded(size.width),
            rounded(size.height)};
}

void FrameLoader::EditProcessFrame(const cv::Mat& rawFrame, cv::Mat& outputFrame, cv::Size targetFrameSize,
                                   bool shouldMirrorFrame, bool shouldUnSideDownFrame, int rotationAngle) {
    // Brings negative angles into 0 to 359: -90 becomes 270.
    const int angle = (rotationAngle % 360 + 360) % 360;
    const bool lies = angle == 90 || angle == 270;
    // A quarter turn swaps the sides, so the picture is first made with width and height
    // exchanged.
    const cv::Size size = lies ? cv::Size(targetFrameSize.height, targetFrameSize.width) : targetFrameSize;
    const cv::Rect roi = AspectFillRoi(double(size.height) / size.width, rawFrame.size());
    BasicUtils::Resize(rawFrame(roi & cv::Rect({}, rawFrame.size())), outputFrame, size);
    if (lies)
        cv::rotate(outputFrame, outputFrame, angle == 90 ? cv::ROTATE_90_CLOCKWISE : cv::ROTATE_90_COUNTERCLOCKWISE);
    // Half a turn equals both flips at once, so it cancels a flip that is asked for: mirrored and
    // turned by 180 leaves only the vertical one.
    const bool isTurned = angle == 180;
    BasicUtils::FlipFrame(outputFrame, shouldMirrorFrame != isTurned, shouldUnSideDownFrame != isTurned);
}

const cv::Mat& FrameLoader::LoadProcessFrame(const engine::Texture& rawTexture) {
    cv::flip(OpenCVUtils::PixelsOf(rawTexture), rawFrame_, 0);
    EditProcessFrame(rawFrame_, outputFrame_, target_, shouldMirror_, shouldUnSideDown_, extraRotation_);
    return outputFrame_;
}

void FrameProviderConfig::Fields(engine::FieldList& f) {
    FIELDS(f, frameSize);
}

void FrameProviderConfig::SetProcessFrameSizeToNext() {
    constexpr engine::vec2 presets[] = {{640, 360}, {270, 360}, {360, 360}};
    auto now = std::find(std::begin(presets), std::end(presets), frameSize);
    // The last size, and any that isn't in the list, lead back to the first.
    frameSize = now >= std::end(presets) - 1 ? presets[0] : now[1];
}

}  // namespace Lumora
