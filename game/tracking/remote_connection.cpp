#include "game/tracking/remote_connection.h"

#include <arpa/inet.h>
#include <ifaddrs.h>
#include <unistd.h>

#include "engine/base/log.h"

namespace Lumora {

engine::Task<> RemoteConnection::WaitForConnection() {
    for (int count = 0; connectionState == ConnectionState::DISCONNECTED;) {
        co_await engine::NextFrame();
        co_await engine::Seconds(1);
        if (++count > 10) connectionState = ConnectionState::CONNECTED;
    }
}

engine::Task<bool> RemoteConnection::Connect(std::string hostToken) {
    if (isHost) engine::LogError("A Host RemoteConnection does not support Connect function");
    if (isHost || connectionState != ConnectionState::DISCONNECTED) co_return false;
    token = std::move(hostToken);
    connectionState = ConnectionState::CONNECTING;
    co_await engine::Seconds(3);
    connectionState = ConnectionState::CONNECTED;
    co_return true;
}

std::optional<std::string> NetworkUtil::GetLANIP(ADDRESSFAM Addfam) {
    const int family = Addfam == ADDRESSFAM::IPv6 ? AF_INET6 : AF_INET;
    if (family == AF_INET6 && access("/proc/net/if_inet6", F_OK) != 0) return {};
    std::string found;
    ifaddrs* first = nullptr;
    if (getifaddrs(&first) != 0) return found;
    for (const ifaddrs* entry = first; entry; entry = entry->ifa_next) {
        if (!entry->ifa_addr || entry->ifa_addr->sa_family != family) continue;
        char text[INET6_ADDRSTRLEN];
        const void* address =
            family == AF_INET6 ? static_cast<const void*>(&reinterpret_cast<sockaddr_in6*>(entry->ifa_addr)->sin6_addr)
                               : &reinterpret_cast<sockaddr_in*>(entry->ifa_addr)->sin_addr;
        if (inet_ntop(family, address, text, sizeof text)) found = text;
    }
    freeifaddrs(first);
    return found;
}

}  // namespace Lumora
