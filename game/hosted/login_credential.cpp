#include "game/hosted/login_credential.h"

#include "engine/base/digest.h"
#include "game/hosted/hosted_backend_config.h"

namespace Durazi {

std::string PlayFabLoginCredential::GetPassword() const {
    const std::string source =
        randomSalt.empty() ? guid + HostedBackendConfig::Instance().defaultSalt : playFabId + steamId + randomSalt;
    return engine::ToHex(engine::Digest(engine::DigestKind::Sha256, source));
}

std::string PlayFabLoginCredential::GetEmailAddress() const {
    return (playFabId.empty() ? "u" + guid : playFabId) + HostedBackendConfig::Instance().emailSuffix;
}

}  // namespace Durazi
