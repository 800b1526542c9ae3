// Opening the account by a name that the player has elsewhere. Each service that offers this has a controller of its
// own; game/hosted makes them.
#pragma once
#include "engine/async/task.h"
#include "game/playerdata/backend/cloud_records.h"

namespace Durazi {

struct UserAuthInfo {
    std::string authCode;  // what the server shows the service as a proof
    std::string userId;    // whom the service says it is
};

class ISocialLoginControllerBase : public engine::Owner {
public:
    ~ISocialLoginControllerBase() override = default;

    // Nothing, or cancelled: the player has not signed in.
    virtual engine::Task<std::optional<UserAuthInfo>> Login() = 0;
    // These fail where the account lives on this machine. The first one opens the account of that name, or a new one:
    // then the answer is true. From now on it is this device's.
    virtual engine::Task<bool> OpenAccount(UserAuthInfo userAuthInfo) = 0;
    virtual engine::Task<bool> IsUserIdAlreadyLinkedToAccount(std::string id) = 0;  // to any account
    virtual engine::Task<> BindAccountToSocialPlatform(UserAuthInfo userAuthInfo) = 0;
    virtual engine::Task<> UnlinkAccount(UserAccountInfo accountInfo) = 0;
    // These two change the record that they are given, and nothing else.
    virtual void SetAccountInfo(UserAccountInfo& accountInfo, const UserAuthInfo& userAuthInfo) const = 0;
    virtual void ClearAccountInfo(UserAccountInfo& accountInfo) const = 0;
    virtual bool IsSupportedInCurrentPlatform() const = 0;
};

}  // namespace Durazi
