#include "game/hosted/hosted_backend_config.h"

#include <sys/stat.h>

#include <random>

#include "engine/async/service.h"
#include "engine/base/storage.h"
#include "engine/network/http.h"
#include "engine/program/launch.h"

template struct engine::Registered<Durazi::HostedBackendConfig>;

namespace Durazi {

static engine::LaunchOption server("--server", "ADDRESS",
                                   "keeps the player's account on a server, such as http://127.0.0.1:8100",
                                   engine::CheckUrl);

void HostedBackendConfig::Fields(engine::FieldList& f) {
    FIELDS(f, environmentConfigMap, serverAddress, localApiServerUrl, overrideCustomId, defaultSalt, emailSuffix);
}

std::string HostedBackendConfig::ServerAddress() const {
    std::string address = server ? server.Text() : serverAddress;
    while (address.ends_with('/')) address.pop_back();
    return address;
}

void ChooseServerAtLaunch() {
    if (!server) return;
    DebugSettings::AtStart().usePlayFabBackend = true;
    std::string name = HostedBackendConfig().ServerAddress();
    name.erase(0, name.find("://") + 3);
    for (char& c : name)
        if (!std::isalnum(static_cast<unsigned char>(c)) && c != '.' && c != '-') c = '_';
    engine::SetDataFolder(engine::DataFolder() / "servers" / name);
}

namespace {
struct DeviceIdentifier {
    std::string text;
    DeviceIdentifier() {
        const auto file = engine::DataFolder() / "device-id";
        text = engine::ReadWholeFile(file).value_or("");
        if (!text.empty()) return;
        std::random_device source;
        for (int i = 0; i < 32; ++i) text += "0123456789abcdef"[source() & 15];
        if (!engine::CanKeepData()) return;
        const mode_t usual = umask(077);  // for this user only, from the first moment on
        try {
            engine::WriteFileSafely(file, text);
        } catch (const std::runtime_error& error) {
            engine::LogError("The next start won't find today's account: {0}", error.what());
        }
        umask(usual);
    }
};
}  // namespace

std::string DeviceUniqueIdentifier() {
    return engine::Service<DeviceIdentifier>().text;
}

}  // namespace Durazi
