// The maker's film at a cold start.
#pragma once
#include "engine/objects/scene.h"

namespace engine {
class FeedbackSequence;
}
namespace Durazi {
class VideoPlayer;
}

namespace Halix {

class HalixSplashScreen final : public engine::Component {
public:
    engine::Ref<Durazi::VideoPlayer> videoPlayer;
    engine::Ref<engine::FeedbackSequence> revealAnimator;  // backwards it hides the screen
    void Fields(engine::FieldList&) override;

    engine::Task<> Play();  // ends with the film
    void Dismiss();         // hides it, and takes it away

private:
    engine::Task<> HideAndRelease();
};

}  // namespace Halix
