#include "game/tracking/camera/test_camera.h"

#include <opencv2/imgproc.hpp>

#include "engine/base/clock.h"

namespace Lumora {

TestCamera::TestCamera(std::string cameraName, std::vector<CameraSpecification> offered) {
    name = std::move(cameraName);
    specifications = std::move(offered);
}

void TestCamera::Open(const CameraSpecification& wanted) {
    if (isUnplugged) throw std::runtime_error(name + ": can't open it");
    if (isOpen_.exchange(true)) throw std::runtime_error(name + ": somebody else uses it");
    specification_ = wanted;
    nextTime_ = engine::CurrentClock().SteadySeconds();
}

bool TestCamera::Read(cv::Mat& frame, const StopSignal& stop) {
    if (!stop.WaitUntil(nextTime_)) return false;
    if (isUnplugged) throw std::runtime_error(name + ": it was unplugged");
    double interval = 1.0 / specification_.fps;
    nextTime_ = std::max(nextTime_ + interval, engine::CurrentClock().SteadySeconds());
    ApplyDueDewarp();

    // Drawn upside down: row 0 is the bottom one. The tilt moves everything but the grey ground.
    const int width = specification_.width, height = specification_.height, mark = std::max(height / 8, 1);
    const int shift = int(pitch_ / 90 * float(height));
    frame.create(height, width, CV_8UC4);
    frame.setTo(cv::Scalar(70, 70, 90, 255));
    auto draw = [&](int x, int y, int w, int h, const cv::Scalar& color) {
        cv::rectangle(frame, cv::Rect(x, y + shift, w, h), color, cv::FILLED);
    };
    draw(0, height - mark, mark, mark, {255, 0, 0, 255});
    draw(width - mark, height - mark, mark, mark, {0, 255, 0, 255});
    draw(0, 0, mark, mark, {0, 0, 255, 255});
    draw(width - mark, 0, mark, mark, {255, 255, 255, 255});
    // A hand that goes round once in two seconds' worth of pictures.
    double turn = number_++ * interval * CV_PI;
    cv::Point middle(width / 2, height / 2 + shift),
        tip(int(std::sin(turn) * height / 4), int(std::cos(turn) * height / 4));
    cv::line(frame, middle, middle + tip, {255, 217, 90, 255}, std::max(height / 60, 1));
    ++framesRead;
    return true;
}

bool TestCamera::ApplyDewarpSetting(std::function<void()> applied) {
    std::lock_guard lock(mutex_);  // it may not be open yet: then it keeps the value
    if (!dewarpDelay) return true;
    applyTime_ = engine::CurrentClock().SteadySeconds() + *dewarpDelay;
    pitchToApply_ = isDewarpActive_ ? GetDewarpParam(DewarpProperty::Pitch) : 0;
    applied_ = std::move(applied);
    return true;
}

void TestCamera::ApplyDueDewarp() {
    std::function<void()> applied;
    {
        std::lock_guard lock(mutex_);
        if (!pitchToApply_ || engine::CurrentClock().SteadySeconds() < applyTime_) return;
        pitch_ = *pitchToApply_;
        pitchToApply_.reset();
        applied = std::move(applied_);
    }
    if (applied) applied();
}

}  // namespace Lumora
