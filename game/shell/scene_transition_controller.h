// The cover over the whole screen while one scene makes way for another, and the way from scene to scene.
#pragma once
#include "engine/objects/scene.h"

namespace engine {
class FeedbackSequence;
}

namespace Durazi {

class SceneTransitionController final : public engine::Component {
public:
    bool shouldAutoPlayEnterAnimation = false;  // the scene shows itself as soon as it is there
    engine::Ref<engine::FeedbackSequence> hideCoverAnimator, showCoverAnimator;
    engine::Ref<engine::Node> cover;  // its canvas group makes it opaque
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnStart() override;

    bool IsShowingCover = true;  // every scene begins covered

    engine::Task<> ShowCover(bool animate);
    engine::Task<> ShowCover(bool animate, float durationMultiplier);
    engine::Task<> ShowCoverIfNotShowing(bool animate, float durationMultiplier);
    engine::Task<> HideCover(bool animate, float durationMultiplier);
};

struct SceneLoaderUtils {
    // The scene takes the place of everything that is not kept. Throws when there is no such scene.
    static engine::Task<engine::Ref<engine::Node>> LoadSceneAsync(const std::string& sceneName);
};

}  // namespace Durazi
