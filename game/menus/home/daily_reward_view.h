// Today's missions, and what each of them earns.
#pragma once
#include "game/menus/list_page.h"
#include "game/playerdata/daily_reward_manager.h"
#include "game/shell/view.h"

namespace Durazi {

class RewardRedemptionViewCollection;

class DailyRewardView final : public SimpleCanvasView {
public:
    engine::Ref<ListPage> list;
    engine::Asset<RewardRedemptionViewCollection> redemptionViewCollection;
    void Fields(engine::FieldList&) override;

    void Initialize();

    ViewIdentifier Identifier() const override { return ViewIdentifier::DailyReward; }
    ControlConfig Controls() const override { return ControlConfig::Back | ControlConfig::CoinCount; }

private:
    void ShowMissions();
    engine::Task<> Claim(int mission);
    engine::Task<bool> PresentReward(int mission);  // false: it could not be redeemed

    std::vector<std::unique_ptr<DailyRewardItemDataSource>> missions_;
};

}  // namespace Durazi
