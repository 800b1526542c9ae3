#include "game/playerdata/backend/cloud_records.h"

#include <algorithm>
#include <random>

#include "engine/base/clock.h"

namespace Durazi {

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

// A random identifier of version 4. It opens an account, so it comes from the system's own source of chance.
GenerateAccountRecoveryCodeResponse GenerateAccountRecoveryCodeExecutor::Run(
    const GenerateAccountRecoveryCodeRequest&) {
    std::random_device source;
    std::string code;
    for (int i = 0; i < 32; ++i) {
        if (i == 8 || i == 12 || i == 16 || i == 20) code += '-';
        unsigned digit = source() & 15;
        if (i == 12) digit = 4;
        if (i == 16) digit = 8 | (digit & 3);
        code += "0123456789abcdef"[digit];
    }
    GenerateAccountRecoveryCodeResponse response;
    response.code = code;
    return response;
}

GetAndClearLinkedCustomIdsResponse GetAndClearLinkedCustomIdsExecutor::Run(
    const GetAndClearLinkedCustomIdsRequest&, const std::vector<std::string>& linkedCustomIds) {
    GetAndClearLinkedCustomIdsResponse response;
    response.linkedCustomIds = linkedCustomIds;
    return response;
}

}  // namespace Durazi
