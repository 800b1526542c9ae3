// What players must know about their progress on this machine.
#pragma once
#include "game/shell/dialog_view.h"

namespace Durazi {

struct SavedProgress {
    // For the menus, which ask again and again: damage to the file, or that nothing is saved any more. Told once each.
    static std::optional<DialogContent> News();
    static DialogContent WhyNothingIsSaved();
};

}  // namespace Durazi
