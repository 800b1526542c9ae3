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
    // Only an account on a server can be bound. Elsewhere these end cancelled.
    virtual engine::Task<bool> IsUserIdAlreadyLinkedToAccount(std::string) {
        return engine::TaskSource<bool>().GetTask();
    }
    virtual engine::Task<> BindAccountToSocialPlatform(UserAuthInfo) { return engine::TaskSource().GetTask(); }
    virtual engine::Task<> UnlinkAccount(UserAccountInfo) { return engine::TaskSource().GetTask(); }
    // These two change the record that they are given, and nothing else.
    virtual void SetAccountInfo(UserAccountInfo& accountInfo, const UserAuthInfo& userAuthInfo) const = 0;
    virtual void ClearAccountInfo(UserAccountInfo& accountInfo) const = 0;
    virtual bool IsSupportedInCurrentPlatform() const = 0;
};

}  // namespace Durazi
