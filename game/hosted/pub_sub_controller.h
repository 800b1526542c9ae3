// The channel on which a player's devices hear each other sign in, so that an account is played on one of them only.
#pragma once
#include "engine/async/stream.h"
#include "engine/network/web_socket.h"

namespace Durazi {

class PubSubController final : public engine::Owner {
public:
    // False once the account has been opened on another device. Others only read and watch it.
    engine::Property<bool> isLastLoginDevice{true};

    // Tells the other devices that this one has signed in, then listens to them. Does nothing while it listens already.
    engine::Task<> Connect(std::string id, std::string hashedUserId);
    void Reset();  // hangs up

    static std::string GetHashString(const std::string& inputString);  // 64 upper-case digits

private:
    engine::Task<std::string> Negotiate(std::string hashedUserId);  // gives the channel's address
    engine::Task<> ReceiveMessages(std::string userId, std::string hashedUserId, engine::CancelToken reset);
    void Hear(std::string_view message);
    engine::Task<> TryToReconnect(std::string userId, std::string hashedUserId);

    engine::CancelSource reset_;  // ends whatever runs for the line
    engine::WebSocket webSocket_;
    bool isOpen_ = false;  // or about to be
};

}  // namespace Durazi
