#include "game/shell/failure_dialog.h"

#include "game/core/localization.h"
#include "game/playerdata/player_data_manager.h"

namespace Durazi {

engine::Task<> ShowFailureDialog(ViewManager& manager, const std::string& text,
                                 const std::string& textWithoutConnection) {
    using enum BackendController::ConnectionState;
    const auto state = PlayerDataManager::Instance()->BackendController().connectionStateProperty.Get();
    const bool isOffline = state == Error || state == SteamError || state == Connecting;
    const auto say = [](const std::string& key) { return TableNameMethods::GetLocalizedString(key); };
    return manager.ShowOkDialog({.title = say(isOffline ? "dialog_disconnected_title" : "dialog_oops_title"),
                                 .description = say(isOffline ? textWithoutConnection : text)});
}

}  // namespace Durazi
