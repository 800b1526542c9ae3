// Tells whether there is a connection to the account, and brings back a lost one, and the player's public profile.
#pragma once
#include "game/hosted/play_fab_backend_controller.h"

namespace Durazi {

class InternetConnectivityChecker : public engine::Owner {
public:
    explicit InternetConnectivityChecker(PlayFabBackendController& host);  // begins at once

private:
    using ConnectionState = BackendController::ConnectionState;
    engine::Task<> CheckInternetReachability();
    void HandleConnectionState(ConnectionState state);
    engine::Task<> SchedulePeriodicReconnection(engine::CancelToken token);
    void SignalIfNeeded();

    PlayFabBackendController& host_;
    std::optional<engine::CancelSource> reconnection_;  // while the connection is lost
    bool hasReachability_ = true;
};

}  // namespace Durazi
