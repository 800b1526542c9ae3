// Tells under a picture which camera it comes from, its size, its rate, and how many frames the detectors missed.
#pragma once
#include "engine/objects/scene.h"

namespace engine {
class Text;
}

namespace Lumora {

class CameraFrameProvider;

class CameraStatus : public engine::Component {
public:
    void Fields(engine::FieldList&) override;
    void OnUpdate() override;

    engine::Ref<CameraFrameProvider> camera;
    engine::Ref<engine::Text> text;
};

}  // namespace Lumora
