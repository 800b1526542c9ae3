// Where the accounts are, and by what the server knows this device.
#pragma once
#include "game/core/debug_settings.h"
#include "game/core/enum_dictionary.h"
#include "game/core/singleton.h"

namespace Durazi {

class HostedBackendConfig final : public SingletonDataAsset<HostedBackendConfig> {
public:
    struct EnvironmentConfig {
        std::string titleId;  // which of the server's games
        void Fields(engine::FieldList& f) { FIELDS(f, titleId); }
    };
    EnumDictionary<BackendEnvironment, EnvironmentConfig> environmentConfigMap;
    std::string serverAddress;             // unless the launch option --server names another one
    std::string localApiServerUrl;         // runs cloud functions while useLocalApiServer is on
    std::string overrideCustomId;          // for developers: stands for the device's own identifier
    std::string defaultSalt, emailSuffix;  // of accounts that a password opens

    std::string ServerAddress() const;  // without a "/" at its end
    void Fields(engine::FieldList&) override;
};

// What the launch option --server asks for: the account of this run lives there, and what the player has here otherwise
// stays as it is. Before anything is read from the data folder.
void ChooseServerAtLaunch();

// Random, made once for each data folder. Whoever knows it has the device's account, so nobody writes it anywhere.
std::string DeviceUniqueIdentifier();

}  // namespace Durazi
