#include "game/hosted/pub_sub_controller.h"

#include "engine/base/digest.h"
#include "engine/network/http.h"
#include "game/hosted/hosted_backend_config.h"
#include "game/hosted/hosted_services.h"
#include "game/hosted/play_fab_backend_controller.h"

namespace Durazi {

using engine::Cancellable;
using engine::Task;

static constexpr std::string_view announcement = "[LOGIN] ";

std::string PubSubController::GetHashString(const std::string& inputString) {
    return engine::ToHex(engine::Digest(engine::DigestKind::Sha256, inputString), engine::HexLetters::Capital);
}

void PubSubController::Reset() {
    reset_ = {};
    webSocket_ = {};
    isOpen_ = false;
    isLastLoginDevice.Set(true);
}

Task<> PubSubController::Connect(std::string id, std::string hashedUserId) {
    if (isOpen_) co_return;
    Reset();
    isOpen_ = true;
    const engine::CancelToken reset = reset_.GetTask();
    try {
        const std::string url = co_await Cancellable(Negotiate(hashedUserId), reset);
        co_await Cancellable(webSocket_.Open(url), reset);
        ReceiveMessages(std::move(id), std::move(hashedUserId), reset).Forget();
        const std::string device = GetHashString(DeviceUniqueIdentifier());
        co_await Cancellable(webSocket_.Send(std::string(announcement) + device), reset);
    } catch (...) {
        if (!reset.IsDone()) Reset();  // or the next login would take the line for an open one
        throw;
    }
}

Task<std::string> PubSubController::Negotiate(std::string hashedUserId) {
    struct Connection {
        std::string url;
        void Fields(engine::FieldList& f) { f("Url", url)("url", url); }  // services write either
    };
    constexpr double mostSeconds = 15;  // a login waits for it
    const auto answer = co_await engine::Ask(
        *this, {.url = HostedBackendConfig::Instance().ServerAddress() + "/api/negotiate?user=" + hashedUserId,
                .mostSeconds = mostSeconds});
    std::string url = engine::FromJson<Connection>(answer.body).url;
    // Not told by whoever can't open it: it names the player, and errors are logged.
    if (!url.starts_with("ws")) throw std::runtime_error("The server names no channel for the player's devices");
    co_return url;
}

Task<> PubSubController::ReceiveMessages(std::string userId, std::string hashedUserId, engine::CancelToken reset) {
    try {
        while (const auto message = co_await webSocket_.Receive()) {
            if (reset.IsDone()) co_return;
            Hear(*message);
        }
    } catch (const std::exception& error) {
        if (!reset.IsDone()) engine::LogError("The channel between the player's devices: {0}", error.what());
    }
    if (!reset.IsDone()) co_await TryToReconnect(std::move(userId), std::move(hashedUserId));
}

void PubSubController::Hear(std::string_view message) {
    constexpr const char* blanks = " \t\r\n\v\f";
    message.remove_prefix(std::min(message.find_first_not_of(blanks), message.size()));
    message = message.substr(0, message.find_last_not_of(blanks) + 1);
    if (message.starts_with(announcement))
        isLastLoginDevice.Set(message.substr(announcement.size()) == GetHashString(DeviceUniqueIdentifier()));
}

// Nobody was heard while the line was down. The account knows who came last.
Task<> PubSubController::TryToReconnect(std::string userId, std::string hashedUserId) {
    for (;;) {
        Reset();
        const engine::CancelToken reset = reset_.GetTask();
        try {
            co_await Cancellable(engine::UnscaledSeconds(5), reset);
            PlayFabBackendController& backend = HostedBackend();
            if (backend.playerServerDataProperty.Get().RemoteId() != userId) co_return;
            if (co_await Cancellable(backend.IsLatestDevice(), reset)) co_return co_await Connect(userId, hashedUserId);
            co_return isLastLoginDevice.Set(false);
        } catch (const engine::Cancelled&) {
            if (reset.IsDone()) co_return;
        } catch (const std::exception& error) {
            engine::LogError("The channel between the player's devices: {0}", error.what());
            if (reset.IsDone()) co_return;  // by Connect: the next login opens the line again
        }
    }
}

}  // namespace Durazi
