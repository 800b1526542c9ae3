// The services of a console's launcher, for the game's two doors: ids and newer pose models come from one, analytics go
// to the other. Where the launcher refuses them, nobody waits for them.
#pragma once
#include "game/platform/game_analytics.h"
#include "game/platform/game_service.h"
#include "game/platform/launcher.h"

namespace Halix::AppSupport {

// How the launcher calls its services, and this game.
class ConsoleConfig final : public engine::Object {
public:
    std::string applicationIdentifier, launcherPackage;
    std::string gameServiceAction, gameServiceInterface, analyticsServiceAction, analyticsServiceInterface;
    static const ConsoleConfig& Instance();
    void Fields(engine::FieldList&) override;
};

class HalixGameServiceProvider final : public Platform::GameServiceProvider, public engine::Owner {
public:
    HalixGameServiceProvider() { Initialize().Forget(); }

    engine::Task<bool> Initialized() override { return initializeCompleted_.GetTask(); }
    std::optional<std::string> DeviceTrackingId() override { return deviceTrackingId_; }
    std::optional<std::string> CustomerTrackingId() override { return customerTrackingId_; }
    engine::Task<> Refresh() override;
    engine::Task<std::optional<std::vector<uint8_t>>> GetMLModel(std::string key) override;

private:
    using Answer = std::optional<std::string>;

    engine::Task<> Initialize();
    engine::Task<> Ready();
    engine::Task<Answer> Ask(std::string method, std::vector<std::string> arguments);
    engine::Task<Answer> GetMLModelPath(std::string key);

    std::shared_ptr<AidlServiceConnection> gameServiceConnection_;
    engine::TaskSource<bool> initializeCompleted_;
    bool initializing_ = false;
    Answer deviceTrackingId_, customerTrackingId_;
};

// A report that is made before the service has connected waits for it, but nobody waits for the report.
class HalixGameAnalyticsServiceProvider final : public Platform::GameAnalyticsServiceProvider, public engine::Owner {
    using Record = Platform::AnalyticsRecord;

public:
    HalixGameAnalyticsServiceProvider() { Initialize().Forget(); }

    engine::Task<bool> Initialized() override { return initializeCompleted_.GetTask(); }
    void SendPlaySessionEvent(Platform::PlaySessionEvent event, const Platform::SessionData& session,
                              const Platform::PlaySessionDetails& details, const Record& props) override;
    void SendAppSessionEvent(Platform::AppSessionEvent event, const Platform::SessionData& session) override;
    void SendErrorEvent(Platform::ErrorTypeEvent errorType, const Record& props) override;
    void SendScreenEvent(const std::string& screen, const Record& props) override;
    bool SupportCentralizedAnalytics() override { return true; }
    void RegisterAnalyticsValueConverter(const Platform::AnalyticsConverterRegistry& converterRegistry) override {
        converterRegistry_ = &converterRegistry;
    }
    void Track(const std::string& eventName, const Record& props) override;
    void PeopleSet(const Record& props) override { SendProfile("peopleSet", props); }
    void PeopleSetOnce(const Record& props) override { SendProfile("peopleSetOnce", props); }
    void PeopleSetProperty(const std::string& propertyName, const Record& props) override {
        SendProfileProperty("peopleSetProperty", propertyName, props);
    }
    void PeopleSetPropertyOnce(const std::string& propertyName, const Record& props) override {
        SendProfileProperty("peopleSetPropertyOnce", propertyName, props);
    }
    void PeopleUnsetProperty(const std::string& propertyName) override;

private:
    // Made when the report is sent: sessions go on counting until then.
    using Arguments = std::function<std::vector<std::string>()>;
    using MergeProps = std::function<Platform::GameAnalyticsProperties()>;

    engine::Task<> Initialize();
    engine::Task<> Send(std::string method, Arguments arguments);
    void SendEvent(const std::string& name, const Record& props, MergeProps mergeProps);
    void SendProfile(const char* method, const Record& props);
    void SendProfileProperty(const char* method, const std::string& propertyName, const Record& props);

    std::shared_ptr<AidlServiceConnection> analyticsServiceConnection_;
    engine::TaskSource<bool> initializeCompleted_;
    const Platform::AnalyticsConverterRegistry* converterRegistry_ = nullptr;
};

}  // namespace Halix::AppSupport
