#include "game/devtools/switches/operations.h"

#include "engine/base/log.h"
#include "engine/graphics/camera.h"
#include "engine/program/application.h"
#include "engine/program/window.h"
#include "engine/sound/sound.h"
#include "game/flow/application_hooks.h"
#include "game/hosted/play_fab_backend_controller.h"
#include "game/menus/account/account_recovery_view.h"
#include "game/playerdata/player_data_manager.h"
#include "game/tracking/camera/camera.h"
#include "game/ui/widgets/screen_capture_share.h"

namespace Durazi {

// ---- the program

void Maintenance::ReloadMainScene() {
    RestartWithAccount();
}
void Maintenance::FactoryReset() {
    PlayerDataManager::Instance()->FactoryReset();
    ReloadMainScene();
}
void Maintenance::ApplyDspBufferSize(DSPBufferSize size) {
    if (size == DSPBufferSize{})
        engine::Sounds().OpenDevice();
    else
        engine::Sounds().OpenDevice(int(size));
}
void Maintenance::SetVSync(int rate) {
    engine::App().vSyncCount = std::max(rate, 0);
}
void Maintenance::ScreenCapture() {
    Halix::Util::ScreenCaptureShare::ShareScreenCap("CalyraScreenCapture.png").Forget();
}

// ---- the account's server

static BackendController& Server() {
    if (const auto& server = PlayerDataManager::Instance()->playFabBackendController) return *server;
    throw std::runtime_error("This run has no server: save usePlayFabBackend and reload the main scene.");
}
static engine::Task<> AskForServerTime(const engine::Owner&) {
    try {
        (void)co_await Server().GetServerTime({});
    } catch (const PlayFabErrorException& failure) {
        engine::LogInfo("{0}", failure.error.GenerateErrorReport());
        engine::LogInfo("{0}", failure.error.httpCode);
    } catch (const engine::Cancelled&) {
        engine::LogInfo("Timed out after 15s.");
    }
}
void Maintenance::TestServerTimeout() {
    AskForServerTime(engine::Program()).Forget();
}
void Maintenance::PrintActivityTrackerData() {
    Server().LoadActivityTrackerData().Forget();
}

// ---- to read

std::string Maintenance::AvailableResolutions() {
    const engine::Window* window = engine::MainWindow();
    std::string text = "Screen resolutions:";
    if (window)
        for (auto& [width, height, rate] : window->DisplayModes())
            text += engine::Format("\n{0}x{1} @{2}Hz", width, height, rate);
    const engine::vec2 size = window ? window->DisplaySize() : engine::ScreenSize();
    return text + engine::Format("\nMain display: {0}x{1}", int(size.x), int(size.y));
}
std::string Maintenance::LastServerException() {
    const auto* server =
        dynamic_cast<PlayFabBackendController*>(PlayerDataManager::Instance()->playFabBackendController.get());
    return server && !server->lastPlayFabErrorReport.empty() ? server->lastPlayFabErrorReport : "-- null --";
}
std::string Maintenance::DeepLinkMusicId() {
    const auto& links = DeepLinkManager::Instance();  // samples have none
    return links ? links->GetDeepLinkMusicId() : "";
}
std::string Maintenance::WebcamDeviceName() {
    using namespace Lumora::DeviceQuery;
    return CameraDeviceCount() > 0 ? QueryCameraDevice(0)->deviceName : "NA";
}

}  // namespace Durazi
