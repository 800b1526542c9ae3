// Skipping levels for gems: the question, and how the experience comes in.
#pragma once
#include "game/menus/celebration_modal_view.h"

namespace Durazi {

class ExpPathSkipLevelDialogView final : public DialogView {
public:
    engine::Ref<engine::Text> priceTagText;
    void Fields(engine::FieldList&) override;

    using DialogView::Initialize;
    void Initialize(int gemCount, bool hasEnoughGems);  // without enough, it offers to get some
    ControlConfig Controls() const override { return ControlConfig::CoinCount; }
};

class ExpPathSkipLevelCelebrationModalView final : public CelebrationModalView {
public:
    engine::Task<bool> PresentWithManager(engine::Ref<ViewManager> manager, int deltaExperience,
                                          engine::Task<bool> serverTask);

private:
    engine::Task<> RunAnimations() override;
    void UpdateCountForUI(int delta) const override;
    int totalExperience_ = 0;
};

}  // namespace Durazi
