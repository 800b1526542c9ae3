// The launcher of a console: services that the game binds, and content that it hands out. A desktop has none.
#pragma once
#include <filesystem>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/async/frame_loop.h"

namespace Halix::Platform {

class Launcher {
public:
    virtual ~Launcher() = default;

    // What a connected service can do, by name.
    class Service {
    public:
        virtual ~Service() = default;
        // Calls arrive in the order in which they were made. Fails when the service is gone.
        virtual engine::Task<std::optional<std::string>> Call(std::string method,
                                                              std::vector<std::string> arguments) = 0;
    };
    // Hears of the service that was bound. It may come and go.
    class ServiceConnection {
    public:
        virtual ~ServiceConnection() = default;
        virtual void OnServiceConnected(const std::string& name, std::shared_ptr<Service> service) = 0;
        virtual void OnServiceDisconnected(const std::string& name) = 0;
    };
    // Bytes that come in pieces. Any thread, one at a time.
    class Content {
    public:
        virtual ~Content() = default;
        virtual size_t Available() = 0;                      // how many are left
        virtual size_t Read(std::span<uint8_t> buffer) = 0;  // how many came, often less than wanted; 0: no more
    };

    // False: there is no such service. Otherwise the connection hears of it for the rest of the run.
    virtual bool BindService(const std::string& packageName, const std::string& bindAction,
                             const std::string& interfaceName, std::weak_ptr<ServiceConnection> connection) = 0;
    virtual std::unique_ptr<Content> OpenContent(const std::string& address) = 0;  // throws when there is none

    // Its services are there as long as the folder is. They take ids from ids.json and pose models from KEY.tflite, and
    // write every call into calls.jsonl.
    static std::shared_ptr<Launcher> InFolder(std::filesystem::path folder);
    // The folder that --launcher names, or one that refuses everything. Tests set their own.
    static std::shared_ptr<Launcher>& Instance();
};

}  // namespace Halix::Platform

namespace Halix::AppSupport {

// One bound service. Main thread only.
class AidlServiceConnection final : public Platform::Launcher::ServiceConnection {
public:
    // None when the launcher refuses.
    static std::shared_ptr<AidlServiceConnection> Connect(const std::string& packageName, const std::string& bindAction,
                                                          const std::string& aidlInterface);

    engine::Task<> WaitForConnected() const { return connectCompleted_.GetTask(); }  // also for the next time
    double PatienceLeft() const;  // seconds; for those who can do without a service that doesn't come
    Platform::Launcher::Service& ServiceObject() const;  // throws while there is none

    void OnServiceConnected(const std::string& name, std::shared_ptr<Platform::Launcher::Service> service) override;
    void OnServiceDisconnected(const std::string& name) override;

private:
    std::shared_ptr<Platform::Launcher::Service> serviceObject_;
    engine::TaskSource<> connectCompleted_;
    double waitingSince_ = engine::Frames().UnscaledTime();
};

}  // namespace Halix::AppSupport
