// Estimates how a camera that can tilt has to tilt so that every player is in the picture from head to feet. Main
// thread.
#pragma once
#include <limits>

#include "game/bodypose/body_pose_detection.h"
#include "game/tracking/framing/dewarp.h"
#include "game/tracking/motion/histories.h"

namespace Lumora {

class DewarpCalculator final : public IDewarpCalculator {
public:
    void SetNumOfPlayers(int numOfPlayers) override { players_.resize(size_t(numOfPlayers)); }
    void HandleCvDetection(const std::shared_ptr<CvDetection>& detection) override;
    bool EstimateDewarpInfo(AutoTiltPriority autoTiltPriority, const DewarpInfo& stableDewarpInfo,
                            std::optional<DewarpInfo>& estimatedDewarpInfo, bool& needsRecovery) override;

private:
    // Heights are rows of the upright raw picture, in pixels.
    struct Measure {
        FloatHistory history{512};  // milliseconds
        // Of somebody never seen: neutral in every estimate.
        double average = std::numeric_limits<double>::lowest();
    };
    struct Player {
        Measure centerY, ankleY, hipY, pixelsPerInch;
        std::array<Measure*, 4> All() { return {&centerY, &ankleY, &hipY, &pixelsPerInch}; }
    };
    void Feed(Player& player, const BodyPose& pose, double now);

    std::vector<Player> players_;
    engine::vec2 frameSize_{0};
    bool estimationValid_ = false, hasMissingPlayers_ = false;
};

}  // namespace Lumora
