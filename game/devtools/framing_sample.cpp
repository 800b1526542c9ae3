// samples/framing: a frame that follows the players, and what is wrong with where they stand.
#include "engine/base/format.h"
#include "engine/input/input.h"
#include "engine/ui/text.h"
#include "game/tracking/detection_manager.h"
#include "game/tracking/game_viewport.h"

namespace Lumora {

class FramingSample final : public engine::Component {
public:
    engine::Ref<engine::Text> text;
    void Fields(engine::FieldList& f) override { FIELDS(f, text); }

    void OnStart() override {
        GameViewportController& framing = CvDetectionManager::GetGameViewportController();
        framing.ConfigureForHalfBody();
        framing.targetSpaceBelowCenter = 8;  // head and shoulders: people try this at their desks
        framing.targetSpaceAboveCenter = 18;
        framing.targetHorizontalSpaceFromCenter = 14;
        framing.trackWhenUnobservedPlayers = framing.isActive = true;
        framing.displayStrategy = GameViewportDisplayStrategy::DrawRect;
        framing.requirementViolationNotification.Add(
            *this, [this](const GameViewportController::Violations& violations) { Show(violations); });
        framing.InitiateTracking();
    }
    void OnUpdate() override {
        using enum GameViewportDisplayStrategy;
        GameViewportDisplayStrategy& strategy = CvDetectionManager::GetGameViewportController().displayStrategy;
        if (engine::Inputs().WentDown(engine::Key::Space)) strategy = strategy == DrawRect ? CropFrame : DrawRect;
    }
    void OnDestroy() override {
        GameViewportController& framing = CvDetectionManager::GetGameViewportController();
        framing.ResetViewport();
        framing.isActive = false;
    }

private:
    void Show(const GameViewportController::Violations& violations) {
        text->text = violations.empty() ? "Everybody stands well" : "";
        for (size_t i = 0; i < violations.size(); ++i) {
            std::string problems;
            for (auto violation : violations[i])
                problems += (problems.empty() ? "" : ", ") + std::string(engine::EnumName(violation));
            text->text += engine::Format(i ? "\nPlayer {0}: {1}" : "Player {0}: {1}", i + 1,
                                         problems.empty() ? "stands well" : problems);
        }
    }
};

}  // namespace Lumora

template struct engine::Registered<Lumora::FramingSample>;
