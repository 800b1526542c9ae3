#include "game/platform/launcher.h"

#include <fstream>

#include "engine/async/frame_loop.h"
#include "engine/async/service.h"
#include "engine/base/log.h"
#include "engine/base/storage.h"
#include "engine/objects/fields.h"
#include "engine/program/launch.h"
#include "game/platform/analytics_values.h"
#include "game/platform/job_thread.h"

namespace Halix::Platform {

static engine::LaunchOption launcherFolder(
    "--launcher", "FOLDER", "with --edition Marvane: the folder takes the place of the console's launcher");

namespace {

class NoLauncher final : public Launcher {
    bool BindService(const std::string&, const std::string&, const std::string&,
                     std::weak_ptr<ServiceConnection>) override {
        return false;
    }
    std::unique_ptr<Content> OpenContent(const std::string& address) override {
        throw std::runtime_error("nobody hands out " + address);
    }
};

class FolderLauncher final : public Launcher, public engine::Owner {
public:
    explicit FolderLauncher(std::filesystem::path folder) : folder_(std::move(folder)) { Watch().Forget(); }

    bool BindService(const std::string& packageName, const std::string&, const std::string& interfaceName,
                     std::weak_ptr<ServiceConnection> connection) override {
        bound_.push_back({packageName + "/" + interfaceName, std::move(connection)});
        if (isThere_) Tell(bound_.back());
        return true;
    }
    std::unique_ptr<Content> OpenContent(const std::string& address) override {
        return std::make_unique<FileContent>(address);
    }

private:
    class FileContent final : public Content {
    public:
        explicit FileContent(const std::string& path)
            : file_(path, std::ios::binary), left_(std::filesystem::file_size(path)) {}
        size_t Available() override { return left_; }
        size_t Read(std::span<uint8_t> buffer) override {
            constexpr size_t piece = 64 * 1024;
            file_.read(reinterpret_cast<char*>(buffer.data()), std::streamsize(std::min(buffer.size(), piece)));
            const size_t count = size_t(file_.gcount());
            left_ -= std::min(count, left_);
            return count;
        }

    private:
        std::ifstream file_;
        size_t left_;
    };
    struct Ids {
        std::optional<std::string> device, customer;
        void Fields(engine::FieldList& f) { FIELDS(f, device, customer); }
    };
    class FolderService final : public Service {
    public:
        explicit FolderService(FolderLauncher& launcher) : launcher_(launcher) {}
        engine::Task<std::optional<std::string>> Call(std::string method, std::vector<std::string> arguments) override {
            return launcher_.Ask([folder = launcher_.folder_, method = std::move(method),
                                  arguments = std::move(arguments)] { return Answer(folder, method, arguments); });
        }

    private:
        FolderLauncher& launcher_;
    };
    struct Binding {
        std::string name;
        std::weak_ptr<ServiceConnection> connection;
    };

    // These two run on the launcher's thread.
    static std::optional<std::string> Answer(const std::filesystem::path& folder, const std::string& method,
                                             const std::vector<std::string>& arguments) {
        using Value = ProductAnalyticsValue;
        const Value call{{"name", method}, {"arguments", Value::List(arguments.begin(), arguments.end())}};
        if (!(std::ofstream(folder / "calls.jsonl", std::ios::app) << call.ToJsonString() << std::endl))
            throw std::runtime_error("the launcher doesn't take '" + method + "' any more");
        if (method == "getModelPath") {
            const auto model = folder / (std::filesystem::path(arguments.at(0)).filename().string() + ".tflite");
            return std::filesystem::exists(model) ? std::optional(model.string()) : std::nullopt;
        }
        const bool isDevice = method == "getDeviceTrackingId";
        if (!isDevice && method != "getCustomerTrackingId") return {};
        Ids ids;
        if (const auto text = engine::ReadWholeFile(folder / "ids.json")) engine::ReadJson(ids, *text);
        return isDevice ? ids.device : ids.customer;
    }
    template <class F, class R = std::invoke_result_t<F&>>
    engine::Task<R> Ask(F question) {
        engine::TaskSource<R> source;
        engine::Task<R> answer = source.GetTask();
        thread_.Do([source = std::move(source), question = std::move(question)]() mutable {
            try {
                source.Set(question());
            } catch (...) {
                source.Fail(std::current_exception());
            }
        });
        return answer;
    }

    engine::Task<> Watch() {
        constexpr double interval = 0.25;  // seconds
        for (;; co_await engine::UnscaledSeconds(interval)) {
            const bool isThere = co_await Ask([folder = folder_] {
                std::error_code unknown;
                return std::filesystem::is_directory(folder, unknown);
            });
            if (std::exchange(isThere_, isThere) != isThere)
                for (auto& binding : bound_) Tell(binding);
        }
    }
    void Tell(const Binding& binding) {
        const auto connection = binding.connection.lock();
        if (!connection) return;
        if (isThere_)
            connection->OnServiceConnected(binding.name, std::make_shared<FolderService>(*this));
        else
            connection->OnServiceDisconnected(binding.name);
    }

    const std::filesystem::path folder_;
    bool isThere_ = false;
    std::vector<Binding> bound_;
    JobThread thread_;
};

struct CurrentLauncher {
    std::shared_ptr<Launcher> launcher;
    CurrentLauncher() {
        if (launcherFolder)
            launcher = Launcher::InFolder(std::filesystem::absolute(launcherFolder.Text()));
        else
            launcher = std::make_shared<NoLauncher>();
    }
};

}  // namespace

std::shared_ptr<Launcher> Launcher::InFolder(std::filesystem::path folder) {
    return std::make_shared<FolderLauncher>(std::move(folder));
}
std::shared_ptr<Launcher>& Launcher::Instance() {
    return engine::Service<CurrentLauncher>().launcher;
}

}  // namespace Halix::Platform

namespace Halix::AppSupport {

std::shared_ptr<AidlServiceConnection> AidlServiceConnection::Connect(const std::string& packageName,
                                                                      const std::string& bindAction,
                                                                      const std::string& aidlInterface) {
    auto connection = std::make_shared<AidlServiceConnection>();
    const bool isBound =
        Platform::Launcher::Instance()->BindService(packageName, bindAction, aidlInterface, connection);
    engine::LogInfo("Bind result {0}: {1}", bindAction, isBound ? "True" : "False");
    return isBound ? connection : nullptr;
}

double AidlServiceConnection::PatienceLeft() const {
    constexpr double patience = 5;
    return std::max(0., waitingSince_ + patience - engine::Frames().UnscaledTime());
}
Platform::Launcher::Service& AidlServiceConnection::ServiceObject() const {
    if (!serviceObject_) throw std::runtime_error("the service is not connected");
    return *serviceObject_;
}

void AidlServiceConnection::OnServiceConnected(const std::string& name,
                                               std::shared_ptr<Platform::Launcher::Service> service) {
    engine::LogInfo("Connected to {0}", name);
    serviceObject_ = std::move(service);
    connectCompleted_.Set();
}
void AidlServiceConnection::OnServiceDisconnected(const std::string& name) {
    engine::LogInfo("Disconnected to {0}", name);
    if (!std::exchange(serviceObject_, nullptr)) return;
    connectCompleted_ = {};
    waitingSince_ = engine::Frames().UnscaledTime();
}

}  // namespace Halix::AppSupport
