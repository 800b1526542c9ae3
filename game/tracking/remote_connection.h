// The shape of a connection over which another device could detect for this one. It sends nothing: it only goes through
// its states, so that code can be written against it.
#pragma once
#include <optional>
#include <string>

#include "engine/async/task.h"

namespace Lumora {

class RemoteConnection : public engine::Owner {
public:
    enum class ConnectionState { DISCONNECTED, CONNECTING, CONNECTED };

    explicit RemoteConnection(bool isHost) : isHost(isHost) {}
    const bool isHost;
    std::string token;  // of the host
    ConnectionState connectionState = ConnectionState::DISCONNECTED;

    engine::Task<> WaitForConnection();                 // of the host
    engine::Task<bool> Connect(std::string hostToken);  // of the client
};

namespace NetworkUtil {

enum class ADDRESSFAM { IPv4, IPv6 };
// Of this device in the local network: the last one that the system names. Empty: there is none; none: the system knows
// no addresses of this kind.
std::optional<std::string> GetLANIP(ADDRESSFAM Addfam);

}  // namespace NetworkUtil
}  // namespace Lumora
