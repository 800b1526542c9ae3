// The developer's switches in the drawer that opens over every running game.
#pragma once
#include "game/devtools/diagnostics/navigation_drawer.h"
#include "game/devtools/switches/panel.h"

namespace Durazi {

class PlayerDataManager;

// Its panel is made whenever the page opens, so that it shows what counts now.
class SwitchesPage final : public Lumora::UI::Page {
public:
    engine::Asset<Halix::Dev::DebugSettingsPanel> panelTemplate;
    engine::Ref<engine::Node> nothingHint;  // some samples know no player
    void Fields(engine::FieldList&) override;
    void OnPresent() override;
    void OnUpdate() override;
    void OnDismiss() override;

private:
    engine::Ref<PlayerDataManager> player_;  // whose data are shown
    engine::Ref<Halix::Dev::DebugSettingsPanel> panel_;
};

}  // namespace Durazi
