// What the game and its backend say to each other. Every function takes one request and answers one response, as JSON
// with the short names of the field lists; the executors hold the rules, on the device and on a server alike.
#pragma once
#include "game/playerdata/records/song_record_data.h"

namespace Durazi {

enum class AvatarType;
enum class HatSkinType;
enum class FaceSkinType;

struct BaseRequest {
    std::string clientAppVersion;
    std::string steamId;  // of the signed-in player on the desktop store, or empty
    void Fields(engine::FieldList& f) { f("cav", clientAppVersion)("stid", steamId); }
};
struct BaseResponse {
    void Fields(engine::FieldList&) {}
};

// ---- the account

struct CheckUpdatesRequest : BaseRequest {
    std::optional<std::string> deviceId;
    bool backFillIfNeeded = false;  // asks for missing account data
    void Fields(engine::FieldList& f) {
        BaseRequest::Fields(f);
        f("di", deviceId)("b", backFillIfNeeded);
    }
};
struct CheckUpdatesResponse : BaseResponse {
    bool appVersionSupported = false;
    bool needRefresh = false;  // the account should be read again
    void Fields(engine::FieldList& f) { f("s", appVersionSupported)("r", needRefresh); }
};

struct GetServerTimeRequest : BaseRequest {};
struct GetServerTimeResponse : BaseResponse {
    int64_t serverTimeTicks = 0;  // of 100 ns since 1 January of year 1, UTC
    void Fields(engine::FieldList& f) { f("stt", serverTimeTicks); }
};

struct GetHashedIdRequest : BaseRequest {};
struct GetHashedIdResponse : BaseResponse {
    std::optional<std::string> hashedId;  // names the player on the channel between devices
    void Fields(engine::FieldList& f) { f("hi", hashedId); }
};

struct UserAccountInfo {  // the identities that open the account
    std::optional<std::string> googleInfo, facebookInfo, appleAccountInfo, customIdInfo;
};

struct RemoveAppleIdRequest : BaseRequest {
    std::optional<std::string> appleId;
    void Fields(engine::FieldList& f) {
        BaseRequest::Fields(f);
        f("ai", appleId);
    }
};
struct RemoveAppleIdResponse : BaseResponse {};

struct DeleteAccountRequest : BaseRequest {};
struct DeleteAccountResponse : BaseResponse {};

struct GenerateAccountRecoveryCodeRequest : BaseRequest {};
struct GenerateAccountRecoveryCodeResponse : BaseResponse {
    std::optional<std::string> code;
    void Fields(engine::FieldList& f) { f("c", code); }
};

struct GetAndClearLinkedCustomIdsRequest : BaseRequest {};
struct GetAndClearLinkedCustomIdsResponse : BaseResponse {
    std::vector<std::string> linkedCustomIds;
    void Fields(engine::FieldList& f) { f("lci", linkedCustomIds); }
};

// ---- what others see of a player

struct RemoteProfile {
    static constexpr const char* dataKey = "remoteProfile";
    std::string playerName, profilePicId;
    Durazi::AvatarType avatarType{};
    Durazi::HatSkinType hatSkinType{};
    Durazi::FaceSkinType faceSkinType{};

    static RemoteProfile GetDefaultProfile() { return {"Default Player", "default"}; }  // while none is loaded
    static RemoteProfile GetLocalDefaultProfile() { return {"Local Player", "default"}; }
    RemoteProfile Clone() const { return *this; }
    bool operator==(const RemoteProfile&) const = default;
    void Fields(engine::FieldList& f);
};

struct LoadRemoteProfileRequest : BaseRequest {};
struct LoadRemoteProfileResponse : BaseResponse {
    std::optional<RemoteProfile> profile;
    void Fields(engine::FieldList& f) { f("p", profile); }
};
struct SaveRemoteProfileRequest : BaseRequest {
    std::optional<RemoteProfile> profile;
    void Fields(engine::FieldList& f) {
        BaseRequest::Fields(f);
        f("p", profile);
    }
};
struct SaveRemoteProfileResponse : BaseResponse {};

// ---- leaderboards

struct LoadLeaderboardRequest : BaseRequest {
    struct LeaderboardSpec {
        std::string statsName;  // the statistic that the board ranks
        int numEntries = 0, startPos = 0;
        void Fields(engine::FieldList& f) { f("sn", statsName)("ls", numEntries)("sp", startPos); }
    };
    std::optional<std::vector<LeaderboardSpec>> leaderboardSpecs;
    void Fields(engine::FieldList& f) {
        BaseRequest::Fields(f);
        f("s", leaderboardSpecs);
    }
};
struct LeaderboardEntry {
    std::string playerId;
    int position = 0, statsValue = 0;
    void Fields(engine::FieldList& f) { f("id", playerId)("po", position)("sv", statsValue); }
};
struct LoadLeaderboardResponse : BaseResponse {
    struct LeaderboardData {
        std::string statsName;
        int leaderboardSize = 0;  // players on the board
        std::optional<std::vector<LeaderboardEntry>> entries;
        std::optional<LeaderboardEntry> playerEntry;  // the asking player's own
        void Fields(engine::FieldList& f) {
            f("sn", statsName)("sz", leaderboardSize)("en", entries)("pe", playerEntry);
        }
    };
    std::optional<std::vector<LeaderboardData>> leaderboards;
    void Fields(engine::FieldList& f) { f("l", leaderboards); }
};

struct LoadLeaderboardPlayerProfileRequest : BaseRequest {
    std::optional<std::vector<std::string>> playerIds;
    void Fields(engine::FieldList& f) {
        BaseRequest::Fields(f);
        f("ids", playerIds);
    }
};
struct LeaderboardPlayerProfile {
    std::optional<std::string> playerId;
    std::optional<RemoteProfile> remoteProfile;
    int allPerfectCount = 0, fullComboCount = 0, clearCount = 0;  // songs with such a best
    int slashRating = 0, catchRating = 0;
    void Fields(engine::FieldList& f) {
        f("id", playerId)("p", remoteProfile)("ap", allPerfectCount)("fc", fullComboCount)("cl", clearCount);
        f("sr", slashRating)("cr", catchRating);
    }
};
struct LoadLeaderboardPlayerProfileResponse : BaseResponse {
    std::optional<std::vector<LeaderboardPlayerProfile>> playerProfiles;
    void Fields(engine::FieldList& f) { f("pp", playerProfiles); }
};

// ---- all bests of a player

struct LoadAllTimeBestRecordsRequest : BaseRequest {};
struct LoadAllTimeBestRecordsResponse : BaseResponse {
    SongRecordData songRecordData;
    void Fields(engine::FieldList& f) { f("srd", songRecordData); }
};

// ---- the rules

struct CheckUpdatesExecutor {
    static CheckUpdatesResponse Run(const CheckUpdatesRequest& request,
                                    const std::vector<std::string>& supportedVersions);
};
struct GetServerTimeExecutor {
    static GetServerTimeResponse Run(const GetServerTimeRequest& request);
};
struct GetHashedIdExecutor {
    static GetHashedIdResponse Run(const GetHashedIdRequest& request, const std::string& hashedId);
};
struct RemoveAppleIdExecutor {
    static RemoveAppleIdResponse Run(const RemoveAppleIdRequest&) { return {}; }
};
struct DeleteAccountExecutor {
    static DeleteAccountResponse Run(const DeleteAccountRequest&) { return {}; }
};
struct GenerateAccountRecoveryCodeExecutor {
    static GenerateAccountRecoveryCodeResponse Run(const GenerateAccountRecoveryCodeRequest& request);
};
struct GetAndClearLinkedCustomIdsExecutor {
    static GetAndClearLinkedCustomIdsResponse Run(const GetAndClearLinkedCustomIdsRequest& request,
                                                  const std::vector<std::string>& linkedCustomIds);
};
struct LoadAllTimeBestRecordsExecutor {
    static LoadAllTimeBestRecordsResponse Run(const LoadAllTimeBestRecordsRequest&,
                                              const SongRecordData& songRecordData) {
        LoadAllTimeBestRecordsResponse response;
        response.songRecordData = songRecordData;
        return response;
    }
};

}  // namespace Durazi
