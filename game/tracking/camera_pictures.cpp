#include "game/tracking/camera_pictures.h"

#include <opencv2/imgproc.hpp>

#include "engine/base/format.h"
#include "engine/graphics/jpeg.h"

namespace Lumora {

void DecodeJpeg(std::span<const uint8_t> jpeg, cv::Mat& frame) {
    engine::DecodeJpeg(jpeg, [&](int width, int height) {  // small damage is ignored: the next picture is a moment away
        frame.create(height, width, CV_8UC4);
        return engine::PixelRows{frame.ptr(height - 1), -ptrdiff_t(frame.step[0])};
    });
}

void DecodeYuyv(std::span<const uint8_t> yuyv, int width, int height, size_t bytesPerRow, cv::Mat& frame) {
    if (width < 2 || height < 1 || bytesPerRow < size_t(width) * 2 ||
        yuyv.size() < bytesPerRow * size_t(height - 1) + size_t(width) * 2)
        throw std::runtime_error(engine::Format("damaged picture: {0} bytes for {1}x{2}", yuyv.size(), width, height));
    frame.create(height, width, CV_8UC4);
    for (int row = 0; row < height; ++row) {
        // The library reads what it is told not to write: its interface only knows writable pictures.
        cv::Mat from(1, width, CV_8UC2, const_cast<uint8_t*>(&yuyv[bytesPerRow * size_t(row)]));
        cv::Mat to = frame.row(height - 1 - row);
        cv::cvtColor(from, to, cv::COLOR_YUV2RGBA_YUYV);
    }
}

}  // namespace Lumora
