// What the game asks the server about accounts, and what it answers. Only members that somebody reads or fills.
#pragma once
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/objects/fields.h"

namespace Durazi {

struct EmptyRecord {
    void Fields(engine::FieldList&) {}
};
using EmptyResult = EmptyRecord;
using EmptyResponse = EmptyRecord;

struct EntityKey {  // names a player to cloud functions and files
    std::string id, type;
    void Fields(engine::FieldList& f) { f("Id", id)("Type", type); }
};

// ---- what an account has

struct ItemInstance {
    std::string itemId;
    void Fields(engine::FieldList& f) { f("ItemId", itemId); }
};
struct StatisticValue {
    std::string statisticName;
    int value = 0;
    void Fields(engine::FieldList& f) { f("StatisticName", statisticName)("Value", value); }
};

struct GetUserInventoryRequest : EmptyRecord {};
struct GetUserInventoryResult {
    std::map<std::string, int> userVirtualCurrency;  // "GM": gems
    std::vector<ItemInstance> userInventory;
    void Fields(engine::FieldList& f) { f("UserVirtualCurrency", userVirtualCurrency)("UserInventory", userInventory); }
};

struct GetPlayerStatisticsRequest {
    std::vector<std::string> statisticNames;
    void Fields(engine::FieldList& f) { f("StatisticNames", statisticNames); }
};
struct GetPlayerStatisticsResult {
    std::vector<StatisticValue> playerStatistics;
    void Fields(engine::FieldList& f) { f("PlayerStatistics", playerStatistics); }
};

struct StatisticUpdate : StatisticValue {
    std::optional<int> version;
    void Fields(engine::FieldList& f) {
        StatisticValue::Fields(f);
        f("Version", version);
    }
};
struct UpdatePlayerStatisticsRequest {
    std::vector<StatisticUpdate> statistics;
    void Fields(engine::FieldList& f) { f("Statistics", statistics); }
};
struct UpdatePlayerStatisticsResult : EmptyRecord {};

struct SubtractUserVirtualCurrencyRequest {
    std::string virtualCurrency;
    int amount = 0;
    void Fields(engine::FieldList& f) { f("VirtualCurrency", virtualCurrency)("Amount", amount); }
};
struct ModifyUserVirtualCurrencyResult {
    std::string virtualCurrency;
    int balance = 0;
    void Fields(engine::FieldList& f) { f("VirtualCurrency", virtualCurrency)("Balance", balance); }
};

// ---- signing in

struct GetPlayerCombinedInfoRequestParams {
    bool getCharacterInventories = true, getCharacterList = false, getPlayerProfile = true, getPlayerStatistics = true;
    bool getTitleData = false, getUserAccountInfo = true, getUserData = true, getUserInventory = true;
    bool getUserReadOnlyData = false, getUserVirtualCurrency = true;
    void Fields(engine::FieldList& f) {
        f("GetCharacterInventories", getCharacterInventories)("GetCharacterList", getCharacterList);
        f("GetPlayerProfile", getPlayerProfile)("GetPlayerStatistics", getPlayerStatistics);
        f("GetTitleData", getTitleData)("GetUserAccountInfo", getUserAccountInfo)("GetUserData", getUserData);
        f("GetUserInventory", getUserInventory)("GetUserReadOnlyData", getUserReadOnlyData);
        f("GetUserVirtualCurrency", getUserVirtualCurrency);
    }
};

struct LoginRequest {
    std::string titleId;  // the client fills it in
    bool createAccount = false;
    void Fields(engine::FieldList& f) { f("TitleId", titleId)("CreateAccount", createAccount); }
};
struct LoginWithAndroidDeviceIDRequest : LoginRequest {
    std::string androidDevice, os, androidDeviceId;
    std::optional<GetPlayerCombinedInfoRequestParams> infoRequestParameters;
    void Fields(engine::FieldList& f) {
        LoginRequest::Fields(f);
        f("AndroidDevice", androidDevice)("OS", os)("AndroidDeviceId", androidDeviceId);
        f("InfoRequestParameters", infoRequestParameters);
    }
};
struct LoginWithCustomIDRequest : LoginRequest {
    std::string customId;
    void Fields(engine::FieldList& f) {
        LoginRequest::Fields(f);
        f("CustomId", customId);
    }
};
struct LoginWithAppleRequest : LoginRequest {
    std::string identityToken;
    void Fields(engine::FieldList& f) {
        LoginRequest::Fields(f);
        f("IdentityToken", identityToken);
    }
};
struct LoginWithGoogleAccountRequest : LoginRequest {
    std::string serverAuthCode;
    void Fields(engine::FieldList& f) {
        LoginRequest::Fields(f);
        f("ServerAuthCode", serverAuthCode);
    }
};
struct LoginWithFacebookRequest : LoginRequest {
    std::string accessToken;
    void Fields(engine::FieldList& f) {
        LoginRequest::Fields(f);
        f("AccessToken", accessToken);
    }
};
struct LoginResult {
    struct EntityToken {
        EntityKey entity;
        void Fields(engine::FieldList& f) { f("Entity", entity); }
    };
    struct Info : GetUserInventoryResult {
        std::vector<StatisticValue> playerStatistics;
        void Fields(engine::FieldList& f) {
            GetUserInventoryResult::Fields(f);
            f("PlayerStatistics", playerStatistics);
        }
    };
    std::string playFabId;
    std::string sessionToken;  // all later calls carry it
    EntityToken entityToken;
    bool newlyCreated = false;
    std::optional<Info> infoResultPayload;  // when the request asked for it
    void Fields(engine::FieldList& f) {
        f("PlayFabId", playFabId)("Token", sessionToken)("EntityToken", entityToken)("NewlyCreated", newlyCreated);
        f("InfoResultPayload", infoResultPayload);
    }
};

// ---- what opens an account

struct GetAccountInfoRequest : EmptyRecord {};
struct AccountInfo {
    struct CustomId {
        std::string customId;  // the recovery code
        void Fields(engine::FieldList& f) { f("CustomId", customId); }
    };
    struct Steam {
        std::string steamId;
        void Fields(engine::FieldList& f) { f("SteamId", steamId); }
    };
    struct Apple {
        std::string appleSubjectId;
        void Fields(engine::FieldList& f) { f("AppleSubjectId", appleSubjectId); }
    };
    struct Facebook {
        std::string facebookId;
        void Fields(engine::FieldList& f) { f("FacebookId", facebookId); }
    };
    struct Google {
        std::string googleId;
        void Fields(engine::FieldList& f) { f("GoogleId", googleId); }
    };
    std::optional<CustomId> customIdInfo;
    std::optional<Steam> steamInfo;
    std::optional<Apple> appleAccountInfo;
    std::optional<Facebook> facebookInfo;
    std::optional<Google> googleInfo;
    void Fields(engine::FieldList& f) {
        f("CustomIdInfo", customIdInfo)("SteamInfo", steamInfo)("AppleAccountInfo", appleAccountInfo);
        f("FacebookInfo", facebookInfo)("GoogleInfo", googleInfo);
    }
};
struct GetAccountInfoResult {
    Durazi::AccountInfo accountInfo;
    void Fields(engine::FieldList& f) { f("AccountInfo", accountInfo); }
};

struct LinkRequest {
    bool forceLink = false;  // also when it opened another account until now
    void Fields(engine::FieldList& f) { f("ForceLink", forceLink); }
};
struct LinkAndroidDeviceIDRequest : LinkRequest {
    std::string androidDevice, os, androidDeviceId;
    void Fields(engine::FieldList& f) {
        LinkRequest::Fields(f);
        f("AndroidDevice", androidDevice)("OS", os)("AndroidDeviceId", androidDeviceId);
    }
};
struct LinkIOSDeviceIDRequest : LinkRequest {
    std::string deviceId;
    void Fields(engine::FieldList& f) {
        LinkRequest::Fields(f);
        f("DeviceId", deviceId);
    }
};
struct LinkSteamAccountRequest : LinkRequest {
    std::string steamTicket;
    void Fields(engine::FieldList& f) {
        LinkRequest::Fields(f);
        f("SteamTicket", steamTicket);
    }
};
struct LinkCustomIDRequest : LinkRequest {
    std::string customId;
    void Fields(engine::FieldList& f) {
        LinkRequest::Fields(f);
        f("CustomId", customId);
    }
};
struct LinkAppleRequest : LinkRequest {
    std::string identityToken;
    void Fields(engine::FieldList& f) {
        LinkRequest::Fields(f);
        f("IdentityToken", identityToken);
    }
};
struct LinkGoogleAccountRequest : LinkRequest {
    std::string serverAuthCode;
    void Fields(engine::FieldList& f) {
        LinkRequest::Fields(f);
        f("ServerAuthCode", serverAuthCode);
    }
};
struct LinkFacebookAccountRequest : LinkRequest {
    std::string accessToken;
    void Fields(engine::FieldList& f) {
        LinkRequest::Fields(f);
        f("AccessToken", accessToken);
    }
};
struct LinkAndroidDeviceIDResult : EmptyRecord {};
struct LinkIOSDeviceIDResult : EmptyRecord {};
struct LinkSteamAccountResult : EmptyRecord {};
struct LinkCustomIDResult : EmptyRecord {};
struct LinkGoogleAccountResult : EmptyRecord {};
struct LinkFacebookAccountResult : EmptyRecord {};

struct UnlinkAndroidDeviceIDRequest {
    std::string androidDeviceId;
    void Fields(engine::FieldList& f) { f("AndroidDeviceId", androidDeviceId); }
};
struct UnlinkIOSDeviceIDRequest {
    std::string deviceId;
    void Fields(engine::FieldList& f) { f("DeviceId", deviceId); }
};
struct UnlinkCustomIDRequest {
    std::string customId;
    void Fields(engine::FieldList& f) { f("CustomId", customId); }
};
struct UnlinkSteamAccountRequest : EmptyRecord {};
struct UnlinkAppleRequest : EmptyRecord {};
struct UnlinkGoogleAccountRequest : EmptyRecord {};
struct UnlinkFacebookAccountRequest : EmptyRecord {};
struct UnlinkAndroidDeviceIDResult : EmptyRecord {};
struct UnlinkIOSDeviceIDResult : EmptyRecord {};
struct UnlinkCustomIDResult : EmptyRecord {};
struct UnlinkSteamAccountResult : EmptyRecord {};
struct UnlinkGoogleAccountResult : EmptyRecord {};
struct UnlinkFacebookAccountResult : EmptyRecord {};

// ---- whose account an identity opens

struct GenericServiceId {
    std::string serviceName, userId;
    void Fields(engine::FieldList& f) { f("ServiceName", serviceName)("UserId", userId); }
};
struct AddGenericIDRequest {
    GenericServiceId genericId;
    void Fields(engine::FieldList& f) { f("GenericId", genericId); }
};
struct AddGenericIDResult : EmptyRecord {};

struct IdentityOwner {
    std::optional<std::string> playFabId;  // none: the identity opens no account
    void Fields(engine::FieldList& f) { f("PlayFabId", playFabId); }
};
struct IdentityOwners {  // in the order in which the request named the identities
    std::vector<IdentityOwner> data;
    void Fields(engine::FieldList& f) { f("Data", data); }
};
struct GetPlayFabIDsFromGenericIDsRequest {
    std::vector<GenericServiceId> genericIDs;
    void Fields(engine::FieldList& f) { f("GenericIDs", genericIDs); }
};
struct GetPlayFabIDsFromGoogleIDsRequest {
    std::vector<std::string> googleIDs;
    void Fields(engine::FieldList& f) { f("GoogleIDs", googleIDs); }
};
struct GetPlayFabIDsFromFacebookIDsRequest {
    std::vector<std::string> facebookIDs;
    void Fields(engine::FieldList& f) { f("FacebookIDs", facebookIDs); }
};
struct GetPlayFabIDsFromGenericIDsResult : IdentityOwners {};
struct GetPlayFabIDsFromGoogleIDsResult : IdentityOwners {};
struct GetPlayFabIDsFromFacebookIDsResult : IdentityOwners {};

// ---- records that are kept with an account, as JSON texts

struct GetUserDataRequest {
    std::vector<std::string> keys;
    std::optional<std::string> playFabId;  // none: the own ones
    void Fields(engine::FieldList& f) { f("Keys", keys)("PlayFabId", playFabId); }
};
struct UserDataRecord {
    std::string value;
    void Fields(engine::FieldList& f) { f("Value", value); }
};
struct GetUserDataResult {
    std::map<std::string, UserDataRecord> data;
    void Fields(engine::FieldList& f) { f("Data", data); }
};
enum class UserDataPermission { Private, Public };
struct UpdateUserDataRequest {
    std::map<std::string, std::string> data;
    UserDataPermission permission = UserDataPermission::Private;
    void Fields(engine::FieldList& f) { f("Data", data)("Permission", permission); }
};
struct UpdateUserDataResult : EmptyRecord {};

struct UpdateUserTitleDisplayNameRequest {
    std::string displayName;
    void Fields(engine::FieldList& f) { f("DisplayName", displayName); }
};
struct UpdateUserTitleDisplayNameResult : UpdateUserTitleDisplayNameRequest {};

// ---- the same for all players

struct GetTitleDataRequest {
    std::vector<std::string> keys;
    void Fields(engine::FieldList& f) { f("Keys", keys); }
};
struct GetTitleDataResult {
    std::map<std::string, std::string> data;
    void Fields(engine::FieldList& f) { f("Data", data); }
};

struct GetCatalogItemsRequest {
    std::string catalogVersion;
    void Fields(engine::FieldList& f) { f("CatalogVersion", catalogVersion); }
};
struct CatalogItem {
    std::string itemId;
    std::map<std::string, int> virtualCurrencyPrices;  // "GM": in gems
    void Fields(engine::FieldList& f) { f("ItemId", itemId)("VirtualCurrencyPrices", virtualCurrencyPrices); }
};
struct GetCatalogItemsResult {
    std::vector<CatalogItem> catalog;
    void Fields(engine::FieldList& f) { f("Catalog", catalog); }
};

struct PurchaseItemRequest {
    std::string catalogVersion, itemId, virtualCurrency;
    int price = 0;
    std::optional<std::string> storeId, characterId;
    void Fields(engine::FieldList& f) {
        f("CatalogVersion", catalogVersion)("ItemId", itemId)("VirtualCurrency", virtualCurrency)("Price", price);
        f("StoreId", storeId)("CharacterId", characterId);
    }
};
struct PurchaseItemResult {
    std::vector<ItemInstance> items;
    void Fields(engine::FieldList& f) { f("Items", items); }
};

// ---- scripts that run on the server. Parameters are texts by name; the result is whatever the script gives, as JSON.

struct ExecuteCloudScriptRequest {
    std::string functionName;
    std::map<std::string, std::string> functionParameter;
    bool generatePlayStreamEvent = false;  // lets the server's statistics know
    void Fields(engine::FieldList& f) {
        f("FunctionName", functionName)("FunctionParameter", functionParameter);
        f("GeneratePlayStreamEvent", generatePlayStreamEvent);
    }
};
struct ExecuteCloudScriptResult {
    std::string functionResult;
    void Fields(engine::FieldList& f) { f("FunctionResult", functionResult); }
};

}  // namespace Durazi
