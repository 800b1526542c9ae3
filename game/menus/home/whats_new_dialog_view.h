// The news of the latest versions.
#pragma once
#include "game/shell/view.h"

namespace Durazi {

class WhatsNewDialogView final : public SimpleCanvasView {
public:
    void Initialize() {}

    ViewIdentifier Identifier() const override { return ViewIdentifier::WhatsNewDialog; }
    ControlConfig Controls() const override { return ControlConfig::None; }
};

}  // namespace Durazi
