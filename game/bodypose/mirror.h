// A mirror for trying out the camera and body tracking: says which camera it shows, and plays a film when there is
// none.
#pragma once
#include "engine/ui/text.h"
#include "game/tracking/detection_manager.h"

namespace Lumora {

// Comes before the detection manager in its scene, which has a film as well as a camera.
class Mirror final : public engine::Component {
public:
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnUpdate() override;

    engine::Ref<CvDetectionManager> detectionManager;
    engine::Ref<engine::Text> text;
};

}  // namespace Lumora
