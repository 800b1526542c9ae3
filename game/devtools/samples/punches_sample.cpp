// samples/punches: counts straight punches and strokes downwards, of both arms.
#include "engine/base/format.h"
#include "engine/ui/text.h"
#include "game/tracking/motion/motion_history.h"

namespace Lumora {

class DirectionalMovementDetectionSceneManager final : public engine::Component {
public:
    using Detector = MotionNodeDirectionalMovementDetector;
    engine::Ref<engine::Text> debugTMP;
    engine::Ref<Detector> leftStraightPunchDetector, rightStraightPunchDetector, leftWristDownSwipeDetector,
        rightWristDownSwipeDetector;
    void Fields(engine::FieldList& f) override {
        FIELDS(f, debugTMP, leftStraightPunchDetector, rightStraightPunchDetector, leftWristDownSwipeDetector,
               rightWristDownSwipeDetector);
    }

    void OnStart() override {
        const engine::Ref<Detector> detectors[]{leftStraightPunchDetector, rightStraightPunchDetector,
                                                leftWristDownSwipeDetector, rightWristDownSwipeDetector};
        for (size_t i = 0; i < counts_.size(); ++i)
            detectors[i]->captureDetection.Add(*this, [this, i](const Detector::DirectionalMovementEvent& event) {
                // One movement is told in several frames.
                if (!event.current.hasEnoughMotion || (event.previous && event.previous->hasEnoughMotion)) return;
                ++counts_[i];
                Show();
            });
        Show();
    }

private:
    void Show() {
        debugTMP->text =
            engine::Format("Left Punch: {0}\nRight Punch: {1}\nLeft Down Swipe: {2}\nRight Down Swipe: {3}", counts_[0],
                           counts_[1], counts_[2], counts_[3]);
    }
    std::array<int, 4> counts_{};
};

}  // namespace Lumora

template struct engine::Registered<Lumora::DirectionalMovementDetectionSceneManager>;
