// Opens an account by a user name and a password that both follow from what is known of the player, so that nobody has
// to remember them.
#pragma once
#include <string>

namespace Durazi {

struct PlayFabLoginCredential {
    std::string steamId, playFabId;
    std::string randomSalt;  // the account's own; without one all accounts share a salt
    std::string guid;        // of this installation

    std::string GetUsername() const { return guid; }
    std::string GetPassword() const;  // 64 digits
    std::string GetRandomSalt() const { return randomSalt; }
    std::string GetEmailAddress() const;
};

}  // namespace Durazi
