// Turns what cameras and films deliver into the pictures of the pipeline: RGBA, the bottom row first. Any thread.
#pragma once
#include <opencv2/core/mat.hpp>

namespace Lumora {

// Throws when the bytes are no whole picture. Cameras leave out the tables that all of them share.
void DecodeJpeg(std::span<const uint8_t> jpeg, cv::Mat& frame);
void DecodeYuyv(std::span<const uint8_t> yuyv, int width, int height, size_t bytesPerRow, cv::Mat& frame);

}  // namespace Lumora
