#include "game/menus/roads/exp_path_skip_views.h"

#include "engine/ui/text.h"
#include "game/core/localization.h"
#include "game/menus/results/number_counter.h"
#include "game/playerdata/player_data_manager.h"

template struct engine::Registered<Durazi::ExpPathSkipLevelDialogView>;
template struct engine::Registered<Durazi::ExpPathSkipLevelCelebrationModalView>;

namespace Durazi {

void ExpPathSkipLevelDialogView::Fields(engine::FieldList& f) {
    DialogView::Fields(f);
    FIELDS(f, priceTagText);
}
void ExpPathSkipLevelDialogView::Initialize(int gemCount, bool hasEnoughGems) {
    const auto text = [](const char* key) { return TableNameMethods::GetLocalizedString(key); };
    Initialize({.title = text("exp_path_skip_level_title"),
                .description = text("exp_path_skip_level_description"),
                .proceedButtonText = text(hasEnoughGems ? "exp_path_skip_level_unlock_action_button"
                                                        : "exp_path_skip_level_buy_gems_button")},
               true);
    priceTagText->text = FormatNumber("{0:N0}", float(gemCount));
}

engine::Task<bool> ExpPathSkipLevelCelebrationModalView::PresentWithManager(engine::Ref<ViewManager> manager,
                                                                            int deltaExperience,
                                                                            engine::Task<bool> serverTask) {
    totalExperience_ = deltaExperience;
    return Celebrate(manager, deltaExperience, std::move(serverTask));
}
void ExpPathSkipLevelCelebrationModalView::UpdateCountForUI(int delta) const {
    if (auto& player = PlayerDataManager::Instance()) player->UpdateExperienceForUI(delta);
}

// In more and larger steps the more there is. What is too little for a step comes with the end.
engine::Task<> ExpPathSkipLevelCelebrationModalView::RunAnimations() {
    constexpr double delayPerChunk = .02;  // seconds
    const int numIntervals = 2 * int(std::nearbyint(std::sqrt(double(totalExperience_) * .1)));
    const double begin = engine::Frames().Time();
    for (int i = 0; i < numIntervals; ++i) {
        co_await engine::AtTime(begin + i * delayPerChunk);
        Deposit(ShareOfStep(totalExperience_, i, numIntervals));
    }
}

}  // namespace Durazi
