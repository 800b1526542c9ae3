// The device's game service, as far as there is one: ids for statistics, and newer pose models.
#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/async/task.h"

namespace Halix::Platform {

class GameServiceProvider {
public:
    virtual ~GameServiceProvider() = default;
    virtual engine::Task<bool> Initialized() = 0;  // whether it became usable
    virtual std::optional<std::string> DeviceTrackingId() = 0;
    virtual std::optional<std::string> CustomerTrackingId() = 0;
    virtual engine::Task<> Refresh() = 0;
    virtual engine::Task<std::optional<std::vector<uint8_t>>> GetMLModel(std::string key) = 0;
};

// Without a provider everything answers none.
class GameService final : public engine::Owner {
public:
    static GameService& Instance();

    void RegisterProvider(std::shared_ptr<GameServiceProvider> provider);  // none says that there will be none
    engine::Task<bool> Initialized();                                      // waits for the first registration
    std::optional<std::string> DeviceTrackingId() const;
    std::optional<std::string> CustomerTrackingId() const;
    std::optional<engine::Task<>> Refresh();
    engine::Task<std::optional<std::vector<uint8_t>>> GetMLModel(std::string key);

private:
    std::shared_ptr<GameServiceProvider> provider_;
    engine::TaskSource<> initializeCompleted_;
};

}  // namespace Halix::Platform

namespace Halix::AppSupport::ByteArrayExtension {

// The first `length` of the 40 capital hexadecimal digits of the SHA-1 digest; without a length all of them.
std::string GetHashSHA1(std::span<const uint8_t> data, std::optional<int> length = 6);

}  // namespace Halix::AppSupport::ByteArrayExtension
