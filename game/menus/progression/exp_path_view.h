// The experience path: what each level gives, and the way past a level for gems.
#pragma once
#include "game/menus/list_page.h"
#include "game/playerdata/player_data_manager.h"
#include "game/shell/view.h"

namespace Durazi {

class ExpPathView final : public SimpleCanvasView {
public:
    engine::Ref<ListPage> list;
    void Fields(engine::FieldList&) override;

    using Focus = std::optional<PlayerDataManager::ExpPathLevel>;  // the reward to begin with; none: the next one
    void Initialize(Focus initialFocus);

    engine::Event<int> SwitchToShopLandingRequested;  // so many gems are missing

    ViewIdentifier Identifier() const override { return ViewIdentifier::ExperienceRoad; }
    ControlConfig Controls() const override { return ControlConfig::Back | ControlConfig::CoinCount; }

private:
    using Level = PlayerDataManager::ExpPathLevel;
    ListPageRow::Content ContentOf(Level level) const;
    engine::Task<> Press(Level level);
    engine::Task<> Skip(int blockIndex);
};

}  // namespace Durazi
