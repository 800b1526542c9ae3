#include "game/hosted/social_login.h"

#include "engine/program/launch.h"

namespace Durazi {

static engine::LaunchOption identity("--identity", "NAME",
                                     "with --edition Android: as whom the player signs in with another service");

static std::optional<UserAuthInfo> SignIn() {
    if (!identity) return std::nullopt;
    return UserAuthInfo{identity.Text(), identity.Text()};
}

engine::Task<std::optional<UserAuthInfo>> GoogleLoginController::Login() {
    if (!identity) throw engine::Cancelled();
    co_return SignIn();
}
void GoogleLoginController::SetAccountInfo(UserAccountInfo& accountInfo, const UserAuthInfo& userAuthInfo) const {
    accountInfo.googleInfo = userAuthInfo.userId;
}

engine::Task<std::optional<UserAuthInfo>> FacebookLoginController::Login() {
    co_return SignIn();
}
void FacebookLoginController::SetAccountInfo(UserAccountInfo& accountInfo, const UserAuthInfo& userAuthInfo) const {
    accountInfo.facebookInfo = userAuthInfo.userId;
}

engine::Task<std::optional<UserAuthInfo>> AppleSignInController::Login() {
    co_return std::nullopt;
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
