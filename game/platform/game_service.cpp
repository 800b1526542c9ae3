#include "game/platform/game_service.h"

#include "engine/async/service.h"
#include "engine/base/digest.h"
#include "engine/base/log.h"

namespace Halix::Platform {

GameService& GameService::Instance() {
    return engine::Service<GameService>();
}

void GameService::RegisterProvider(std::shared_ptr<GameServiceProvider> provider) {
    provider_ = std::move(provider);
    initializeCompleted_.Set();
}
engine::Task<bool> GameService::Initialized() {
    co_await initializeCompleted_.GetTask();
    co_return provider_&& co_await provider_->Initialized();
}
std::optional<std::string> GameService::DeviceTrackingId() const {
    return provider_ ? provider_->DeviceTrackingId() : std::nullopt;
}
std::optional<std::string> GameService::CustomerTrackingId() const {
    return provider_ ? provider_->CustomerTrackingId() : std::nullopt;
}
std::optional<engine::Task<>> GameService::Refresh() {
    return provider_ ? std::optional(provider_->Refresh()) : std::nullopt;
}
engine::Task<std::optional<std::vector<uint8_t>>> GameService::GetMLModel(std::string key) {
    engine::LogInfo("[ModelOTA] Model key: {0}", key);
    if (!provider_) co_return std::nullopt;
    co_return co_await provider_->GetMLModel(std::move(key));
}

}  // namespace Halix::Platform

namespace Halix::AppSupport {

std::string ByteArrayExtension::GetHashSHA1(std::span<const uint8_t> data, std::optional<int> length) {
    if (length && *length < 0) throw std::out_of_range(engine::Format("length: {0}", *length));
    const auto digest =
        engine::Digest(engine::DigestKind::Sha1, {reinterpret_cast<const char*>(data.data()), data.size()});
    const std::string text = engine::ToHex(digest, engine::HexLetters::Capital);
    return length ? text.substr(0, size_t(*length)) : text;
}

}  // namespace Halix::AppSupport
