#include "game/playerdata/backend/cloud_records.h"

#include <algorithm>

#include "engine/base/clock.h"
#include "engine/base/random.h"
#include "game/content/config/skins.h"

namespace Durazi {

void RemoteProfile::Fields(engine::FieldList& f) {
    f("pn", playerName)("ppi", profilePicId)("at", avatarType)("hst", hatSkinType)("fst", faceSkinType);
}

CheckUpdatesResponse CheckUpdatesExecutor::Run(const CheckUpdatesRequest& request,
                                               const std::vector<std::string>& supportedVersions) {
    CheckUpdatesResponse response;
    response.appVersionSupported =
        std::ranges::find(supportedVersions, request.clientAppVersion) != supportedVersions.end();
    return response;
}

GetServerTimeResponse GetServerTimeExecutor::Run(const GetServerTimeRequest&) {
    GetServerTimeResponse response;
    response.serverTimeTicks = engine::CurrentClock().UtcTicks();
    return response;
}

GetHashedIdResponse GetHashedIdExecutor::Run(const GetHashedIdRequest&, const std::string& hashedId) {
    GetHashedIdResponse response;
    response.hashedId = hashedId;
    return response;
}

GenerateAccountRecoveryCodeResponse GenerateAccountRecoveryCodeExecutor::Run(
    const GenerateAccountRecoveryCodeRequest&) {
    GenerateAccountRecoveryCodeResponse response;
    response.code = engine::NewUuid();
    return response;
}

GetAndClearLinkedCustomIdsResponse GetAndClearLinkedCustomIdsExecutor::Run(
    const GetAndClearLinkedCustomIdsRequest&, const std::vector<std::string>& linkedCustomIds) {
    GetAndClearLinkedCustomIdsResponse response;
    response.linkedCustomIds = linkedCustomIds;
    return response;
}

}  // namespace Durazi
