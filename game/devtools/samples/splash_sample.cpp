// samples/splash shows the maker's film as a cold start does; splash/logo is what was filmed.
#include "engine/animation/feedback.h"
#include "game/ui/widgets/splash_screen.h"

namespace Durazi {

using namespace engine;

class SplashSample final : public Component {
public:
    Ref<Halix::HalixSplashScreen> splash;
    void Fields(FieldList& f) override { FIELDS(f, splash); }
    void OnStart() override { Show().Forget(); }

private:
    Task<> Show() {
        co_await splash->Play();
        splash->Dismiss();
    }
};

class PlayedAtStart final : public Component {
    void OnCreate() override { GetNode().Get<FeedbackSequence>()->Play().Forget(); }
};

}  // namespace Durazi

template struct engine::Registered<Durazi::SplashSample>;
template struct engine::Registered<Durazi::PlayedAtStart>;
