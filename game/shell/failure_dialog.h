// What players read when something that they asked of their account has failed.
#pragma once
#include "game/shell/view_manager.h"

namespace Durazi {

// With a connection it hasn't been done, and `text` says what that means. Without one nobody knows before it is back.
// Both name localized texts.
engine::Task<> ShowFailureDialog(ViewManager& manager, const std::string& text = "dialog_oops_description",
                                 const std::string& textWithoutConnection = "dialog_outcome_unknown");

}  // namespace Durazi
