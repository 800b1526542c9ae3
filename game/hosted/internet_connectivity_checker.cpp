#include "game/hosted/internet_connectivity_checker.h"

#include "engine/network/http.h"
#include "game/hosted/hosted_backend_config.h"

namespace Durazi {

using engine::Cancellable;
using engine::Task;
using engine::UnscaledSeconds;

InternetConnectivityChecker::InternetConnectivityChecker(PlayFabBackendController& host) : host_(host) {
    CheckInternetReachability().Forget();
    ForEach(*this, host.connectionStateProperty.Values(), [this](ConnectionState state) {
        HandleConnectionState(state);
    }).Forget();
}

Task<> InternetConnectivityChecker::CheckInternetReachability() {
    for (;;) {
        hasReachability_ = engine::IsReachable(HostedBackendConfig::Instance().ServerAddress());
        SignalIfNeeded();
        // The server has refused it, and nothing else would ask for it again.
        if (host_.connectionStateProperty.Get() == ConnectionState::Connected &&
            host_.remoteProfileLoadingState.Get() == BackendController::LoadingState::Error)
            host_.ReloadRemoteProfile().Forget();
        co_await UnscaledSeconds(5);
    }
}

void InternetConnectivityChecker::SignalIfNeeded() {
    const bool isConnected = hasReachability_ && !reconnection_;
    if (host_.isConnectedProperty.Get() != isConnected) host_.isConnectedProperty.Set(isConnected);
}

void InternetConnectivityChecker::HandleConnectionState(ConnectionState state) {
    const bool isLost = state == ConnectionState::Error || state == ConnectionState::SteamError;
    if (isLost && !reconnection_) {
        reconnection_.emplace();
        SchedulePeriodicReconnection(reconnection_->GetTask()).Forget();
    } else if (state == ConnectionState::Connected) {
        reconnection_.reset();
    }
    SignalIfNeeded();
}

Task<> InternetConnectivityChecker::SchedulePeriodicReconnection(engine::CancelToken token) {
    for (;;) {
        co_await Cancellable(UnscaledSeconds(10), token);
        while (!hasReachability_ || !host_.MayReconnect()) co_await Cancellable(UnscaledSeconds(2.5), token);
        try {
            co_await host_.ConnectToPlayFab();
        } catch (const std::exception&) {  // the login has said why; the next one may do better
        }
    }
}

}  // namespace Durazi
