// Leads players to tilt their phone so that its camera sees them.
#pragma once
#include "engine/graphics/renderer.h"
#include "engine/ui/text.h"
#include "game/tracking/motion/histories.h"

namespace Lumora {

enum class GyroSetupInstructionType { None, TiltUp, TiltDown, GoodAngle };

// How the phone stands now. Vectors are in its own axes: x right, y up, z out of the screen.
struct GyroSetupState {
    engine::vec3 gravity{0};
    engine::vec3 phoneYInWorld{0};  // its y axis, to show it
    float yAngle = 0;               // degrees between its y axis and the upward direction
    bool isTiltedUp = false;        // the screen faces upwards
    bool isGoodTilt = false, isGoodTiltSmoothed = false;
    float minYAngle = 0, maxYAngle = 0;  // what is good

    GyroSetupInstructionType ComputeGyroSetupInstructionType() const;
    void RotatePhoneToMatchWorldPhone(engine::Node& phone) const;
};

// Measures once a frame. A device without a tilt sensor stands as it should.
class GyroSetupController final : public engine::Component {
public:
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnStart() override;
    void OnUpdate() override;

    float minYAngle = 11, maxYAngle = 18;  // degrees
    float isGoodTiltSmoothWindow = 1;      // seconds
    bool useOverwriteAngle = false;        // for trying things out, instead of the sensor's
    float overwriteAngle = 0;

    engine::Event<const GyroSetupState&> StateUpdated;
    void SetYAngleRange(float aMinYAngle, float aMaxYAngle);

private:
    engine::vec3 Gravity() const;
    void UpdateInstantly();
    void UpdateSmoothly();

    GyroSetupState state_;
    History<bool> isGoodTiltHistory_{1};
};

// Shows a phone that stands as the real one does, green when that is good.
class GyroTestingController final : public engine::Component {
public:
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    engine::Ref<engine::Text> debugText;
    engine::Ref<engine::Node> phoneObject;
    engine::Ref<engine::Renderer> phoneRenderer;
    engine::Ref<GyroSetupController> gyroSetupController;
};

}  // namespace Lumora
