// The players' accounts, and what each call does with them, one after the other. Knows nothing of connections.
#pragma once
#include "game/hosted/client_records.h"
#include "game/playerdata/backend/account.h"
#include "tools/server/database.h"

namespace Durazi {

struct ExecuteFunctionRequest;
struct ServerAccountChange;

// What a call answers instead of its result.
struct ServerError : std::runtime_error {
    ServerError(int httpStatus, const std::string& text) : std::runtime_error(text), error(httpStatus), message(text) {}
    int error;  // also the status of HTTP
    std::string message;
    void Fields(engine::FieldList& f) { FIELDS(f, error, message); }
};

struct ServerAccount {
    struct UserData {
        std::string json;
        bool isPublic = false;
        void Fields(engine::FieldList& f) { FIELDS(f, json, isPublic); }
    };

    std::string player;    // the id that others see
    std::string hashedId;  // names the channel between the player's devices, and is known to them only
    std::vector<std::string> hadLoggedInDevices;  // the latest one last
    Account account;
    RemoteProfile profile = RemoteProfile::GetDefaultProfile();
    std::map<std::string, UserData> userData;  // what the game keeps here and no rule reads

    void Fields(engine::FieldList& f) {  // the player and the statistics have columns of their own
        FIELDS(f, hashedId, hadLoggedInDevices, profile, userData);
        f("gems", account.coinCount)("inventory", account.inventory)("journey", account.rewardJourneyData);
        f("songs", account.songRecordData);
        f("catchRating", account.catchRatingRecords)("slashRating", account.slashRatingRecords);
        f("gameStats", account.gameStatsRecords)("activity", account.activityTrackerData);
    }
};

class Accounts {
public:
    // Without a file the accounts end with the program. A test believes whoever says to have a name elsewhere.
    Accounts(engine::Library& library, const std::filesystem::path& file, bool isTest);

    // These answer JSON or throw a ServerError. What has changed is on the disk before; after an error nothing has. A
    // call that comes again with its id does nothing, and gets the answer that it had.
    std::string Call(const std::string& name, const std::string& request, const std::string& token,
                     const std::string& id);
    std::string Execute(const ExecuteFunctionRequest& request, const std::string& token, const std::string& id);
    void Change(const ServerAccountChange& change);
    bool HaveChannel(const std::string& hashedId);  // some account's devices talk there

    // ---- for the calls

    const AccountRules rules;
    const std::string version;  // of the game that belongs to these assets
    Database database;

    ServerAccount PlayerOf(const std::string& token);  // who has logged in
    std::optional<ServerAccount> Load(const std::string& player);
    void Save(const ServerAccount& account);

    // What opens an account: ids of its devices, its recovery code, names at other services. Each opens no other.
    std::optional<std::string> HolderOf(const std::string& kind, const std::string& key);
    void Link(const std::string& player, const std::string& kind, const std::string& key, bool force);
    LoginResult LogIn(const std::string& kind, const std::string& key, bool createAccount);

private:
    void Check(const std::string& kind, const std::string& key) const;

    const bool isTest_;
    std::map<std::string, std::string> tokens_;  // to players
};

}  // namespace Durazi
