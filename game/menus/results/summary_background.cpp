#include "game/menus/results/summary_background.h"

#include "engine/animation/feedback.h"
#include "engine/graphics/camera.h"
#include "game/ui/widgets/background_globe.h"

template struct engine::Registered<Durazi::SummaryBackground>;

namespace Durazi {

void SummaryBackground::Fields(engine::FieldList& f) {
    FIELDS(f, backgroundTemplate, catchCameraBackgroundColor, slashCameraBackgroundColor, cameraRadius,
           allPerfectCelebration, fullComboCelebration);
}
void SummaryBackground::OnCreate() {
    backgroundCamera_ = GetNode().Get<engine::Camera>();
    for (auto* camera : GetNode().GetWorld()->Root().GetInTree<engine::Camera>())
        if (camera != &*backgroundCamera_) camera->SetEnabled(false);
}

void SummaryBackground::Initialize(GameModeType type) {
    if (type != GameModeType::Slash && type != GameModeType::Catch) throw std::out_of_range("type");
    const bool isSlash = type == GameModeType::Slash;
    engine::Instantiate(*backgroundTemplate, GetNode().GetWorld()->Root()).SetPresetIndex(isSlash ? 1 : 0);
    backgroundCamera_->background = isSlash ? slashCameraBackgroundColor : catchCameraBackgroundColor;
    GetNode().position = {0, 0, -cameraRadius};
}

void SummaryBackground::PlayCelebrationAnimation(SongBadge achievement) {
    using enum SongBadge;
    if (celebration_) celebration_->Destroy();
    if (achievement != AllPerfect && achievement != FullCombo) {
        engine::LogWarning("Achievement: [{0}] not implemented for celebration.", engine::EnumName(achievement));
        return;
    }
    auto& celebration =
        engine::Instantiate(achievement == AllPerfect ? *allPerfectCelebration : *fullComboCelebration, GetNode());
    celebration_ = celebration.GetNode();
    celebration.Play().Forget();
}

}  // namespace Durazi
