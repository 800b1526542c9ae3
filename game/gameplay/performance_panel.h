// For developers: how often players are found and pictures drawn, while a song is played.
#pragma once
#include "game/bodypose/body_pose_detection_manager.h"

namespace engine {
class Text;
}

namespace Durazi {

class DebugPerformancePanel final : public engine::Component {
public:
    engine::Ref<engine::Text> poseShortTermLabel, poseLongTermLabel, renderShortTermLabel, renderLongTermLabel;

    void Initialize(engine::Ref<Lumora::BodyPoseDetectionManager> targetDetectionManager);
    static engine::vec4 GetPoseColor(double rate);
    static engine::vec4 GetRenderColor(double rate);

    void Fields(engine::FieldList&) override;
    void OnEnable() override;
    void OnDisable() override;

private:
    // The times of the latest events.
    class Aggregator {
    public:
        explicit Aggregator(size_t slots) : times_(slots) {}
        double Record(double time);  // events a second; too few until all slots are used

    private:
        std::vector<double> times_;
        size_t next_ = 0;
    };
    void HandlePoseResult();
    void HandlePicture(double seconds);  // since the one before it

    engine::Ref<Lumora::BodyPoseDetectionManager> detectionManager_;
    Aggregator renderShortTerm_{16}, renderLongTerm_{128}, poseShortTerm_{16}, poseLongTerm_{128};
    double pictureTime_ = 0;  // seconds
};

}  // namespace Durazi
