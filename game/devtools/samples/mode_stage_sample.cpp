// samples/mode_stage: the stage of both modes goes from one framing to the next.
#include "engine/ui/text.h"
#include "game/menus/home/mode_selection_stage.h"
#include "game/playerdata/player_data_manager.h"

namespace Durazi {

class ModeStageSample final : public engine::Component {
public:
    using Stage = ModeSelectionV2CameraController;
    engine::Ref<Stage> stage;
    engine::Ref<engine::Text> label;
    float secondsEach = 2.5f;
    void Fields(engine::FieldList& f) override { FIELDS(f, stage, label, secondsEach); }
    void OnStart() override {
        stage->GetNode().Get<ModeSelectionV2CharacterController>()->SetAvatar(
            PlayerDataManager::Instance()->avatarType.Get());
        Run().Forget();
    }

private:
    engine::Task<> Run() {
        struct Framing {
            const char* name;
            void (Stage::*move)(float);
        };
        static constexpr Framing framings[] = {{"both", &Stage::ToSplitScreenState},
                                               {"1", &Stage::ToFocus1State},
                                               {"1 without character", &Stage::ToFocus1NoCharacterState},
                                               {"2", &Stage::ToFocus2State},
                                               {"2 without character", &Stage::ToFocus2NoCharacterState},
                                               {"nothing", &Stage::ToVoidState}};
        for (;;)
            for (const Framing& framing : framings) {
                label->text = framing.name;
                ((*stage).*framing.move)(0.5f);
                co_await engine::Seconds(secondsEach);
            }
    }
};

}  // namespace Durazi

template struct engine::Registered<Durazi::ModeStageSample>;
