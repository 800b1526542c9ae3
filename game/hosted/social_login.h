// The services by which players sign in. Their own programs run on phones only: here the launch option --identity says
// as whom the player would sign in, and without it they always change their mind.
#pragma once
#include "game/playerdata/backend/social_login.h"

namespace Durazi {

class GoogleLoginController final : public ISocialLoginControllerBase {
public:
    engine::Task<std::optional<UserAuthInfo>> Login() override;  // cancelled when the player changes their mind
    void SetAccountInfo(UserAccountInfo& accountInfo, const UserAuthInfo& userAuthInfo) const override;
    void ClearAccountInfo(UserAccountInfo& accountInfo) const override { accountInfo.googleInfo.reset(); }
    engine::Task<bool> OpenAccount(UserAuthInfo userAuthInfo) override;
    engine::Task<bool> IsUserIdAlreadyLinkedToAccount(std::string id) override;
    engine::Task<> BindAccountToSocialPlatform(UserAuthInfo userAuthInfo) override;
    engine::Task<> UnlinkAccount(UserAccountInfo accountInfo) override;
    bool IsSupportedInCurrentPlatform() const override { return true; }
};

class FacebookLoginController final : public ISocialLoginControllerBase {
public:
    engine::Task<std::optional<UserAuthInfo>> Login() override;
    void SetAccountInfo(UserAccountInfo& accountInfo, const UserAuthInfo& userAuthInfo) const override;
    void ClearAccountInfo(UserAccountInfo& accountInfo) const override { accountInfo.facebookInfo.reset(); }
    engine::Task<bool> OpenAccount(UserAuthInfo userAuthInfo) override;
    engine::Task<bool> IsUserIdAlreadyLinkedToAccount(std::string id) override;
    engine::Task<> BindAccountToSocialPlatform(UserAuthInfo userAuthInfo) override;
    engine::Task<> UnlinkAccount(UserAccountInfo accountInfo) override;
    bool IsSupportedInCurrentPlatform() const override { return true; }
};

class AppleSignInController final : public ISocialLoginControllerBase {
public:
    engine::Task<std::optional<UserAuthInfo>> Login() override;
    void SetAccountInfo(UserAccountInfo& accountInfo, const UserAuthInfo& userAuthInfo) const override;
    void ClearAccountInfo(UserAccountInfo& accountInfo) const override { accountInfo.appleAccountInfo.reset(); }
    engine::Task<bool> OpenAccount(UserAuthInfo userAuthInfo) override;
    engine::Task<bool> IsUserIdAlreadyLinkedToAccount(std::string id) override;
    engine::Task<> BindAccountToSocialPlatform(UserAuthInfo userAuthInfo) override;
    engine::Task<> UnlinkAccount(UserAccountInfo accountInfo) override;
    bool IsSupportedInCurrentPlatform() const override { return false; }  // its service knows no such phones
};

// What a player's Apple id becomes where the backend takes only letters, digits and underscores: always 512 of them.
// Two ids may become the same, and there is no way back.
struct AppleUserIdUtil {
    static constexpr int buffLen = 512, mod = 63;
    static std::string ToAppleUserId(const std::string& authCode);
    static int EncodeToAlphanumericAndUnderscore(char ch);
    static char DecodeToAlphanumericAndUnderscore(int x);
};

}  // namespace Durazi
