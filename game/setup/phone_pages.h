// What only phones and tablets need: their own camera has to stand at a known height, and lean back as it should.
#pragma once
#include "engine/objects/scene.h"
#include "game/core/singleton.h"

namespace engine {
class Button;
class FeedbackSequence;
}  // namespace engine
namespace Lumora {
class GyroSetupController;
struct GyroSetupState;
}  // namespace Lumora

namespace Durazi {

// One of several things to choose from.
class SetupSelectableTile final : public engine::Component {
public:
    engine::Ref<engine::Node> outline;  // seen while it is chosen
    engine::Ref<engine::Button> button;
    engine::Event<> Clicked;
    void SetSelected(bool aSelected);
    void UpdateAll() { outline->SetActive(selected_); }
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

private:
    bool selected_ = false;
};

// A picture of the phone that leans as the real one does.
class TiltingModelController final : public engine::Component {
public:
    engine::Ref<Lumora::GyroSetupController> gyroSetupController;
    engine::Ref<engine::Node> phoneModel, scaleMarker;  // the second one shows what is good
    engine::Ref<engine::FeedbackSequence> idleFeedbacks, tiltUpFeedbacks, tiltDownFeedbacks, tickFeedbacks;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

private:
    void Show(const Lumora::GyroSetupState& state);
};

// Remembers over all plays how the phone stands.
class TiltStateMonitor final : public Singleton<TiltStateMonitor> {
public:
    bool isStablyInGoodTilt = false;  // nobody is asked again until it moves
    bool isHeightSettled = false;     // nor for its height, if the player wants that
};

}  // namespace Durazi
