// The server's calls about accounts, a task each.
#pragma once
#include "game/hosted/client_records.h"
#include "game/hosted/server_call.h"

namespace Durazi {

// All of them: NAMED takes and gives the records called after it, CALL others, and OTHER any JSON.
// clang-format off
#define CLIENT_CALLS(NAMED, CALL, OTHER)                                                                               \
    OTHER(AcceptTrade) OTHER(AddFriend) NAMED(AddGenericID) OTHER(AddOrUpdateContactEmail)                             \
    OTHER(AddSharedGroupMembers) OTHER(AddUsernamePassword) OTHER(AddUserVirtualCurrency)                              \
    OTHER(AndroidDevicePushNotificationRegistration) OTHER(AttributeInstall) OTHER(CancelTrade) OTHER(ConsumeItem)     \
    OTHER(CreateSharedGroup) NAMED(ExecuteCloudScript) NAMED(GetAccountInfo) OTHER(GetAdPlacements)                    \
    OTHER(GetAllUsersCharacters) NAMED(GetCatalogItems) OTHER(GetCharacterData) OTHER(GetCharacterInventory)           \
    OTHER(GetCharacterLeaderboard) OTHER(GetCharacterReadOnlyData) OTHER(GetCharacterStatistics)                       \
    OTHER(GetContentDownloadUrl) OTHER(GetCurrentGames) OTHER(GetFriendLeaderboard)                                    \
    OTHER(GetFriendLeaderboardAroundPlayer) OTHER(GetFriendsList) OTHER(GetGameServerRegions) OTHER(GetLeaderboard)    \
    OTHER(GetLeaderboardAroundCharacter) OTHER(GetLeaderboardAroundPlayer) OTHER(GetLeaderboardForUserCharacters)      \
    OTHER(GetPhotonAuthenticationToken) OTHER(GetPlayerCombinedInfo) OTHER(GetPlayerProfile) OTHER(GetPlayerSegments)  \
    NAMED(GetPlayerStatistics) OTHER(GetPlayerStatisticVersions) OTHER(GetPlayerTags) OTHER(GetPlayerTrades)           \
    NAMED(GetPlayFabIDsFromFacebookIDs) OTHER(GetPlayFabIDsFromFacebookInstantGamesIds)                                \
    OTHER(GetPlayFabIDsFromGameCenterIDs) NAMED(GetPlayFabIDsFromGenericIDs) NAMED(GetPlayFabIDsFromGoogleIDs)         \
    OTHER(GetPlayFabIDsFromKongregateIDs) OTHER(GetPlayFabIDsFromNintendoServiceAccountIds)                            \
    OTHER(GetPlayFabIDsFromNintendoSwitchDeviceIds) OTHER(GetPlayFabIDsFromPSNAccountIDs)                              \
    OTHER(GetPlayFabIDsFromSteamIDs) OTHER(GetPlayFabIDsFromTwitchIDs) OTHER(GetPlayFabIDsFromXboxLiveIDs)             \
    OTHER(GetPublisherData) OTHER(GetSharedGroupData) OTHER(GetStoreItems) OTHER(GetTime) NAMED(GetTitleData)          \
    OTHER(GetTitleNews) OTHER(GetTitlePublicKey) OTHER(GetTradeStatus) NAMED(GetUserData) NAMED(GetUserInventory)      \
    CALL(GetUserPublisherData, GetUserDataRequest, GetUserDataResult)                                                  \
    CALL(GetUserPublisherReadOnlyData, GetUserDataRequest, GetUserDataResult)                                          \
    CALL(GetUserReadOnlyData, GetUserDataRequest, GetUserDataResult) OTHER(GrantCharacterToUser)                       \
    NAMED(LinkAndroidDeviceID) CALL(LinkApple, LinkAppleRequest, EmptyResult) NAMED(LinkCustomID)                      \
    NAMED(LinkFacebookAccount) OTHER(LinkFacebookInstantGamesId) OTHER(LinkGameCenterAccount)                          \
    NAMED(LinkGoogleAccount) NAMED(LinkIOSDeviceID) OTHER(LinkKongregate) OTHER(LinkNintendoServiceAccount)            \
    OTHER(LinkNintendoSwitchDeviceId) OTHER(LinkOpenIdConnect) OTHER(LinkPSNAccount) NAMED(LinkSteamAccount)           \
    OTHER(LinkTwitch) OTHER(LinkXboxAccount)                                                                           \
    CALL(LoginWithAndroidDeviceID, LoginWithAndroidDeviceIDRequest, LoginResult)                                       \
    CALL(LoginWithApple, LoginWithAppleRequest, LoginResult)                                                           \
    CALL(LoginWithCustomID, LoginWithCustomIDRequest, LoginResult) OTHER(LoginWithEmailAddress)                        \
    CALL(LoginWithFacebook, LoginWithFacebookRequest, LoginResult) OTHER(LoginWithFacebookInstantGamesId)              \
    OTHER(LoginWithGameCenter) CALL(LoginWithGoogleAccount, LoginWithGoogleAccountRequest, LoginResult)                \
    OTHER(LoginWithIOSDeviceID) OTHER(LoginWithKongregate) OTHER(LoginWithNintendoServiceAccount)                      \
    OTHER(LoginWithNintendoSwitchDeviceId) OTHER(LoginWithOpenIdConnect) OTHER(LoginWithPlayFab) OTHER(LoginWithPSN)   \
    OTHER(LoginWithSteam) OTHER(LoginWithTwitch) OTHER(LoginWithXbox) OTHER(Matchmake) OTHER(OpenTrade)                \
    NAMED(PurchaseItem) OTHER(RedeemCoupon) OTHER(RefreshPSNAuthToken) OTHER(RegisterForIOSPushNotification)           \
    OTHER(RegisterPlayFabUser) OTHER(RemoveContactEmail) OTHER(RemoveFriend) OTHER(RemoveGenericID)                    \
    OTHER(RemoveSharedGroupMembers) OTHER(ReportAdActivity) OTHER(ReportDeviceInfo) OTHER(ReportPlayer)                \
    OTHER(RewardAdActivity) OTHER(SendAccountRecoveryEmail) OTHER(SetFriendTags) OTHER(SetPlayerSecret)                \
    CALL(SubtractUserVirtualCurrency, SubtractUserVirtualCurrencyRequest, ModifyUserVirtualCurrencyResult)             \
    NAMED(UnlinkAndroidDeviceID) CALL(UnlinkApple, UnlinkAppleRequest, EmptyResponse) NAMED(UnlinkCustomID)            \
    NAMED(UnlinkFacebookAccount) OTHER(UnlinkFacebookInstantGamesId) OTHER(UnlinkGameCenterAccount)                    \
    NAMED(UnlinkGoogleAccount) NAMED(UnlinkIOSDeviceID) OTHER(UnlinkKongregate) OTHER(UnlinkNintendoServiceAccount)    \
    OTHER(UnlinkNintendoSwitchDeviceId) OTHER(UnlinkOpenIdConnect) OTHER(UnlinkPSNAccount) NAMED(UnlinkSteamAccount)   \
    OTHER(UnlinkTwitch) OTHER(UnlinkXboxAccount) OTHER(UnlockContainerInstance) OTHER(UnlockContainerItem)             \
    OTHER(UpdateAvatarUrl) OTHER(UpdateCharacterData) OTHER(UpdateCharacterStatistics) NAMED(UpdatePlayerStatistics)   \
    OTHER(UpdateSharedGroupData) NAMED(UpdateUserData) OTHER(UpdateUserPublisherData)                                  \
    NAMED(UpdateUserTitleDisplayName) OTHER(WriteCharacterEvent) OTHER(WritePlayerEvent) OTHER(WriteTitleEvent)
// clang-format on

#define DECLARE_CALL(Name, Request, Result) engine::Task<Result> Name(Request request, CallOptions options = {});
#define DECLARE_NAMED(Name) DECLARE_CALL(Name, Name##Request, Name##Result)
#define DECLARE_OTHER(Name) DECLARE_CALL(Name, AnyRecord, AnyRecord)

// For one player: a login through it authorises all its later calls.
class AsyncPlayFabClientInstanceAPI : public PlayFabInstanceAPI {
public:
    explicit AsyncPlayFabClientInstanceAPI(Settings settings)
        : PlayFabInstanceAPI(std::move(settings), std::make_shared<PlayFabAuthenticationContext>()) {}
    explicit AsyncPlayFabClientInstanceAPI(const PlayFabProcess& process)
        : PlayFabInstanceAPI(process.settings, process.context) {}

    CLIENT_CALLS(DECLARE_NAMED, DECLARE_CALL, DECLARE_OTHER)

    using Texts = std::vector<std::string>;
    engine::Task<UpdateUserTitleDisplayNameResult> UpdateUserTitleDisplayName(std::string newDisplayName,
                                                                              CallOptions options = {});
    engine::Task<GetUserDataResult> GetUserData(Texts keys, CallOptions options = {});
    engine::Task<GetUserDataResult> GetUserReadOnlyData(Texts keys, CallOptions options = {});
    engine::Task<GetUserInventoryResult> GetUserInventory(CallOptions options = {});
    engine::Task<GetPlayerStatisticsResult> GetPlayerStatistics(Texts statsName, CallOptions options = {});
};

#define FORWARD_CALL(Name, Request, Result)                                       \
    static engine::Task<Result> Name(Request request, CallOptions options = {}) { \
        return Client().Name(std::move(request), std::move(options));             \
    }
#define FORWARD_NAMED(Name) FORWARD_CALL(Name, Name##Request, Name##Result)
#define FORWARD_OTHER(Name) FORWARD_CALL(Name, AnyRecord, AnyRecord)

// For the one player of the whole program.
class AsyncPlayFabClientAPI {
public:
    CLIENT_CALLS(FORWARD_NAMED, FORWARD_CALL, FORWARD_OTHER)

    using Texts = std::vector<std::string>;
    FORWARD_CALL(UpdateUserTitleDisplayName, std::string, UpdateUserTitleDisplayNameResult)
    FORWARD_CALL(GetUserData, Texts, GetUserDataResult)
    FORWARD_CALL(GetUserReadOnlyData, Texts, GetUserDataResult)
    FORWARD_CALL(GetPlayerStatistics, Texts, GetPlayerStatisticsResult)
    static engine::Task<GetUserInventoryResult> GetUserInventory(CallOptions options = {}) {
        return Client().GetUserInventory(std::move(options));
    }

    using Stats = std::map<std::string, int>;
    static engine::Task<UpdatePlayerStatisticsResult> UploadStats(UpdatePlayerStatisticsRequest request,
                                                                  CallOptions options = {});
    static engine::Task<> UploadStats(Stats stats, CallOptions options = {});
    static engine::Task<ModifyUserVirtualCurrencyResult> SubtractUserVirtualCurrency(std::string currencyName,
                                                                                     int amount,
                                                                                     CallOptions options = {});
    // Gives the script's result, as JSON.
    static engine::Task<std::string> ExecuteCloudScript(std::string functionName,
                                                        std::map<std::string, std::string> args,
                                                        CallOptions options = {});

private:
    static AsyncPlayFabClientInstanceAPI& Client();
};

#undef DECLARE_CALL
#undef DECLARE_NAMED
#undef DECLARE_OTHER
#undef FORWARD_CALL
#undef FORWARD_NAMED
#undef FORWARD_OTHER

}  // namespace Durazi
