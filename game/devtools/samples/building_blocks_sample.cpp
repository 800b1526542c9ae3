// samples/building_blocks: a button that clicks, shakes and fades a hint in and out.
#include "engine/animation/feedback.h"
#include "engine/ui/button.h"
#include "game/core/sfx_manager.h"
#include "game/core/vibration_manager.h"

namespace Durazi {

class BuildingBlocksSample final : public engine::Component {
public:
    engine::Ref<engine::Button> button;
    engine::Ref<engine::FeedbackSequence> pressFeedbacks, hintFeedbacks;
    void Fields(engine::FieldList& f) override { FIELDS(f, button, pressFeedbacks, hintFeedbacks); }
    void OnCreate() override {
        button->clicked.Add(*this, [this] { OnClick(); });
    }

private:
    void OnClick() {
        VibrationManager::OnButtonClick();
        SfxManager::Instance()->PlayGeneralClick();
        pressFeedbacks->Play().Forget();
        hintFeedbacks->Play({.reversed = hintShown_}).Forget();
        hintShown_ = !hintShown_;
    }
    bool hintShown_ = false;
};

}  // namespace Durazi

template struct engine::Registered<Durazi::BuildingBlocksSample>;
