// Somebody who moves in the player's place where there is no camera: drawn, so that samples see what a camera would
// show them, and detectors have to find this person too.
#include <opencv2/core.hpp>

#include "game/devtools/dancer.h"
#include "game/tracking/camera/video_frame_provider.h"
#include "game/tracking/image_utils.h"

namespace Lumora {

using engine::vec2;

// A posture, and how long it takes to get there. Hands are in inches from the chest, y up, as a mirror shows them.
struct Posture {
    float seconds = 1;
    vec2 left{-6.4f, -23}, right{6.4f, -23};
    float step = 0;      // inches to the side
    float nearness = 1;  // 2: looks twice as large
    void Fields(engine::FieldList& f) { FIELDS(f, seconds, left, right, step, nearness); }
};

class StandIn final : public VideoFrameProvider {
public:
    std::vector<Posture> postures{Posture()};  // over and over again
    float pixelsPerInch = 7.5f;
    vec2 place{640, 250};  // of the resting chest, in pixels from the top left corner

    void Fields(engine::FieldList& f) override {
        FrameProvider::Fields(f);
        FIELDS(f, postures, pixelsPerInch, place);
    }
    void StartRunning() override {
        PrepareViewport();
        internalShouldFlipH = true;
        isRunning_ = true;
    }
    void StopRunning() override { isRunning_ = false; }

    void OnUpdate() override {
        if (!isRunning_ || postures.empty()) return;
        time_ += engine::Frames().Delta();
        if (time_ < nextPicture_) return;
        nextPicture_ = std::max(nextPicture_ + 1. / 30, time_ - 0.1);

        const Posture posture = Now();
        const float inch = pixelsPerInch * posture.nearness;
        cv::Mat picture(720, 1280, CV_8UC4, cv::Scalar(74, 70, 118, 255));
        picture.rowRange(600, 720).setTo(cv::Scalar(44, 40, 78, 255));  // the floor
        const vec2 chest = place + vec2(posture.step * inch, 0);
        Durazi::DrawPerson(picture, dancer_.Stand({posture.left, posture.right}, vec2(0), chest, inch), inch);
        cv::flip(picture, rawFrame_, -1);  // cameras are no mirrors, and begin at the bottom
        OpenCVUtils::WriteTexture(texture_, rawFrame_);
        OnUpdatePreviewTexture(texture_);
        OnUpdateRawFrame(rawFrame_, CurrentSettings());
    }

private:
    Posture Now() const {
        float all = 0;
        for (const Posture& posture : postures) all += posture.seconds;
        float left = all > 0 ? float(std::fmod(time_, double(all))) : 0;
        size_t next = 0;
        while (next + 1 < postures.size() && left >= postures[next].seconds) left -= postures[next++].seconds;
        const Posture &to = postures[next], &from = postures[(next + postures.size() - 1) % postures.size()];
        const float part = to.seconds > 0 ? glm::smoothstep(0.f, 1.f, left / to.seconds) : 1;
        return {to.seconds, glm::mix(from.left, to.left, part), glm::mix(from.right, to.right, part),
                glm::mix(from.step, to.step, part), glm::mix(from.nearness, to.nearness, part)};
    }

    Durazi::Dancer dancer_;
    bool isRunning_ = false;
    double time_ = 0, nextPicture_ = 0;  // seconds
    cv::Mat rawFrame_;
    std::shared_ptr<engine::Texture> texture_;
};

}  // namespace Lumora

template struct engine::Registered<Lumora::StandIn>;
