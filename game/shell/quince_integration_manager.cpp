#include "game/shell/quince_integration_manager.h"

#include "engine/async/combine.h"
#include "engine/async/operators.h"
#include "engine/async/service.h"
#include "game/tracking/camera/camera_guard.h"

template struct engine::Registered<Durazi::QuinceIntegrationManager>;

namespace Durazi {

using Halix::CameraGuard::CameraGuardController;

QuinceIntegrationManager::DeviceRequests& QuinceIntegrationManager::Requests() {
    return engine::Service<DeviceRequests>();
}

void QuinceIntegrationManager::OnCreate() {
    Singleton::OnCreate();
    const auto update = [this](const std::tuple<bool, bool>& reasons) {
        const bool isWanted = std::get<0>(reasons) || std::get<1>(reasons);
        if (isWanted != preferGameStopped_.Get()) preferGameStopped_.Set(isWanted);
    };
    engine::ForEach(*this, engine::Latest(Requests().gameStopped.Values(), IsCameraMutedProperty().Values()), update)
        .Forget();
}

const engine::Property<bool>& QuinceIntegrationManager::IsCameraMutedProperty() {
    auto& guard = CameraGuardController::Instance;
    return guard ? guard->IsMuted() : Requests().cameraMuted;
}
void QuinceIntegrationManager::SetIsCameraMutedForDebug(bool value) {
    auto& guard = CameraGuardController::Instance;
    if (guard && guard->IsMuted().Get() != value) guard->mutableMuted.Set(value);
}

engine::Task<> QuinceIntegrationManager::WaitForResumeIfNeeded(engine::CancelToken cancellationToken) {
    auto changes = preferGameStopped_.Changes();
    while (preferGameStopped_.Get()) co_await engine::Cancellable(changes.Next(), cancellationToken);
}

}  // namespace Durazi
