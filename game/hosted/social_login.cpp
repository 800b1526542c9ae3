#include "game/hosted/social_login.h"

#include "engine/base/log.h"
#include "engine/program/desktop.h"
#include "engine/program/launch.h"
#include "game/hosted/hosted_backend_config.h"
#include "game/hosted/hosted_services.h"
#include "game/hosted/play_fab_backend_controller.h"
#include "game/hosted/pub_sub_controller.h"

namespace Durazi {

using engine::Task;

static engine::LaunchOption identity("--identity", "NAME",
                                     "with --edition Android: as whom the player signs in with another service");

static std::optional<UserAuthInfo> SignIn() {
    if (!identity) return std::nullopt;
    return UserAuthInfo{identity.Text(), identity.Text()};
}
static bool HaveOwner(const IdentityOwners& owners) {
    return std::ranges::any_of(owners.data, [](auto& owner) { return owner.playFabId.has_value(); });
}

// Whatever asks the server before the device is linked gets the other account, so no login may come between. Should the
// link fail, the next operation signs the device in to its own account again.
static Task<bool> KeepAccount(const engine::Owner&, Task<LoginResult> login) {
    PlayFabBackendController& backend = HostedBackend();
    const auto hold = backend.KeepFromReconnecting();
    try {
        const bool newlyCreated = (co_await login).newlyCreated;
        co_await backend.LinkAndroidDeviceId(
            {{.forceLink = true}, engine::DeviceModel(), engine::OperatingSystem(), DeviceUniqueIdentifier()});
        backend.pubSubController->Reset();
        co_return newlyCreated;
    } catch (...) {
        backend.connectionStateProperty.Set(BackendController::ConnectionState::Error);
        throw;
    }
}

// ---- Google

Task<std::optional<UserAuthInfo>> GoogleLoginController::Login() {
    if (!identity) throw engine::Cancelled();
    co_return SignIn();
}
Task<bool> GoogleLoginController::OpenAccount(UserAuthInfo userAuthInfo) {
    return KeepAccount(
        *this, HostedBackend().LoginWithGoogleAccount({{.titleId = {}, .createAccount = true}, userAuthInfo.authCode}));
}
Task<bool> GoogleLoginController::IsUserIdAlreadyLinkedToAccount(std::string id) {
    co_return HaveOwner(co_await HostedBackend().GetPlayFabIDsFromGoogleIDs({{id}}));
}
Task<> GoogleLoginController::BindAccountToSocialPlatform(UserAuthInfo userAuthInfo) {
    co_await HostedBackend().LinkGoogleAccount({{.forceLink = true}, userAuthInfo.authCode});
}
Task<> GoogleLoginController::UnlinkAccount(UserAccountInfo) {
    co_await HostedBackend().UnlinkGoogleAccount({});
}
void GoogleLoginController::SetAccountInfo(UserAccountInfo& accountInfo, const UserAuthInfo& userAuthInfo) const {
    accountInfo.googleInfo = userAuthInfo.userId;
}

// ---- Facebook

Task<std::optional<UserAuthInfo>> FacebookLoginController::Login() {
    co_return SignIn();
}
Task<bool> FacebookLoginController::OpenAccount(UserAuthInfo userAuthInfo) {
    return KeepAccount(
        *this, HostedBackend().LoginWithFacebook({{.titleId = {}, .createAccount = true}, userAuthInfo.authCode}));
}
Task<bool> FacebookLoginController::IsUserIdAlreadyLinkedToAccount(std::string id) {
    co_return HaveOwner(co_await HostedBackend().GetPlayFabIDsFromFacebookIDs({{id}}));
}
Task<> FacebookLoginController::BindAccountToSocialPlatform(UserAuthInfo userAuthInfo) {
    co_await HostedBackend().LinkFacebookAccount({{.forceLink = true}, userAuthInfo.authCode});
}
Task<> FacebookLoginController::UnlinkAccount(UserAccountInfo) {
    co_await HostedBackend().UnlinkFacebookAccount({});
}
void FacebookLoginController::SetAccountInfo(UserAccountInfo& accountInfo, const UserAuthInfo& userAuthInfo) const {
    accountInfo.facebookInfo = userAuthInfo.userId;
}

// ---- Apple. The backend finds its players by an id of its own making, which opens one account only.

static GenericServiceId FoldedId(const std::string& userId) {
    return {"Apple", AppleUserIdUtil::ToAppleUserId(userId)};
}
static Task<> RemoveAppleId(const engine::Owner&, std::string userId) {
    RemoveAppleIdRequest request;
    request.appleId = FoldedId(userId).userId;
    co_await HostedBackend().RemoveAppleId(std::move(request));
}

Task<std::optional<UserAuthInfo>> AppleSignInController::Login() {
    co_return std::nullopt;
}
Task<bool> AppleSignInController::OpenAccount(UserAuthInfo userAuthInfo) {
    const bool newlyCreated = co_await KeepAccount(
        *this, HostedBackend().LoginWithApple({{.titleId = {}, .createAccount = true}, userAuthInfo.authCode}));
    try {
        if (newlyCreated) co_await HostedBackend().AddGenericId({FoldedId(userAuthInfo.userId)});
    } catch (const std::exception& error) {
        engine::LogError("The account can't be found by its Apple id: {0}", error.what());
    }
    co_return newlyCreated;
}
Task<bool> AppleSignInController::IsUserIdAlreadyLinkedToAccount(std::string id) {
    co_return HaveOwner(co_await HostedBackend().GetPlayfabIdsFromGenericIDs({{FoldedId(id)}}));
}
Task<> AppleSignInController::BindAccountToSocialPlatform(UserAuthInfo userAuthInfo) {
    co_await HostedBackend().LinkApple({{.forceLink = true}, userAuthInfo.authCode});
    co_await RemoveAppleId(*this, userAuthInfo.userId);
    co_await HostedBackend().AddGenericId({FoldedId(userAuthInfo.userId)});
}
Task<> AppleSignInController::UnlinkAccount(UserAccountInfo accountInfo) {
    co_await HostedBackend().UnlinkApple({});
    if (accountInfo.appleAccountInfo) co_await RemoveAppleId(*this, *accountInfo.appleAccountInfo);
}
void AppleSignInController::SetAccountInfo(UserAccountInfo& accountInfo, const UserAuthInfo& userAuthInfo) const {
    accountInfo.appleAccountInfo = userAuthInfo.userId;
}

// ---- Apple's ids

std::string AppleUserIdUtil::ToAppleUserId(const std::string& authCode) {
    std::array<int, buffLen> slots{};
    for (size_t i = 0; i < authCode.size(); ++i) {
        int& slot = slots[i % buffLen];
        slot = (slot * 67 + EncodeToAlphanumericAndUnderscore(authCode[i])) % mod;
    }
    std::string id;
    for (int slot : slots) id += DecodeToAlphanumericAndUnderscore(slot);
    return id;
}

int AppleUserIdUtil::EncodeToAlphanumericAndUnderscore(char ch) {
    if (ch >= 'a' && ch <= 'z') return ch - 'a';
    if (ch >= 'A' && ch <= 'Z') return ch - 'A' + 26;
    if (ch >= '0' && ch <= '9') return ch - '0' + 52;
    return static_cast<unsigned char>(ch) % mod;
}

char AppleUserIdUtil::DecodeToAlphanumericAndUnderscore(int x) {
    if (x < 26) return char('a' + x);
    if (x < 52) return char('A' + x - 26);
    return x < 62 ? char('0' + x - 52) : '_';
}

}  // namespace Durazi
