#include "game/tracking/camera/moving_picture.h"

#include <numbers>
#include <opencv2/imgproc.hpp>

#include "engine/graphics/picture.h"

namespace Lumora {

MovingPicture::MovingPicture(const std::filesystem::path& file) {
    size = {1280, 720};
    length = 300;
    engine::Picture loaded = engine::LoadPicture(file);
    picture_ = cv::Mat(loaded.height, loaded.width, CV_8UC4, loaded.pixels.data()).clone();

    // What it leaves free is plain: in a blurred copy of the picture the detectors would find another person.
    cv::Mat colors(2, 1, CV_8UC4);
    colors.at<cv::Vec4b>(0) = {40, 38, 92, 255};
    colors.at<cv::Vec4b>(1) = {12, 12, 34, 255};
    cv::resize(colors, background_, size);
}

cv::Matx23d MovingPicture::Place(int index) const {
    const double turn = 2 * std::numbers::pi * index / length;
    const double scale = size.height * (0.88 + 0.08 * std::sin(2 * turn)) / picture_.rows;
    cv::Matx23d place;
    cv::Mat(cv::getRotationMatrix2D({picture_.cols / 2.f, float(picture_.rows)}, 4 * std::sin(3 * turn), scale))
        .copyTo(place);
    place(0, 2) += size.width * (0.5 + 0.2 * std::sin(turn)) - picture_.cols / 2.0;
    place(1, 2) += size.height - picture_.rows;
    return place;
}

void MovingPicture::Read(int index, cv::Mat& frame) {
    cv::Mat upright = background_.clone();
    cv::warpAffine(picture_, upright, Place(index), size, cv::INTER_LINEAR, cv::BORDER_TRANSPARENT);
    cv::flip(upright, frame, 0);  // the bottom row first
}

}  // namespace Lumora
