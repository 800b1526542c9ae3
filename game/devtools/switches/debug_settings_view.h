// The developer's page in the settings: the switches of this run, what the set-up and the hints remember, and
// operations that players don't have.
#pragma once
#include "game/devtools/switches/panel.h"
#include "game/shell/view.h"

namespace Durazi {

class DebugSettingsView final : public SimpleCanvasView {
public:
    static constexpr int minVisibilityLevel = 0;

    engine::Ref<Halix::Dev::DebugSettingsPanel> debugSettingsPanel;
    void Fields(engine::FieldList&) override;
    void OnStart() override;

    ViewIdentifier Identifier() const override { return ViewIdentifier::DebugSettings; }
    ControlConfig Controls() const override { return ControlConfig::Back; }

    // Fills a panel with all that. The callback closes it.
    static void Populate(Halix::Dev::DebugSettingsPanel& panel, Halix::Dev::DebugSettingsPanel::CloseCallback close);

private:
    engine::Task<> Close();
};

}  // namespace Durazi
