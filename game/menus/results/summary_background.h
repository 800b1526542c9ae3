// The world behind a result, and what rains down on it when there is something to celebrate.
#pragma once
#include "game/playerdata/records/play_record.h"

namespace engine {
class Camera;
class FeedbackSequence;
}  // namespace engine

namespace Durazi {

class BackgroundGlobe;

class SummaryBackground final : public engine::Component {
public:
    engine::Asset<BackgroundGlobe> backgroundTemplate;
    engine::vec4 catchCameraBackgroundColor{1}, slashCameraBackgroundColor{1};
    float cameraRadius = 0;  // metres from the middle of the globe
    engine::Asset<engine::FeedbackSequence> allPerfectCelebration, fullComboCelebration;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    void Initialize(GameModeType type);
    void PlayCelebrationAnimation(SongBadge achievement);  // in place of an earlier one

private:
    engine::Ref<engine::Camera> backgroundCamera_;
    engine::Ref<engine::Node> celebration_;
};

}  // namespace Durazi
