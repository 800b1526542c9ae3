#include "game/platform/console_services.h"

#include "engine/async/combine.h"
#include "engine/async/pool.h"
#include "engine/base/log.h"
#include "engine/objects/library.h"

template struct engine::Registered<Halix::AppSupport::ConsoleConfig>;

namespace Halix::AppSupport {

using namespace Platform;
using Bytes = std::vector<uint8_t>;
using Properties = GameAnalyticsProperties;

void ConsoleConfig::Fields(engine::FieldList& f) {
    FIELDS(f, applicationIdentifier, launcherPackage, gameServiceAction, gameServiceInterface, analyticsServiceAction,
           analyticsServiceInterface);
}
const ConsoleConfig& ConsoleConfig::Instance() {
    return *engine::Content().Load<ConsoleConfig>("config/console");  // the content keeps it
}

// ---- the game service

engine::Task<> HalixGameServiceProvider::Initialize() {
    initializing_ = true;
    bool isBound = false;
    try {
        const auto& names = ConsoleConfig::Instance();
        gameServiceConnection_ =
            AidlServiceConnection::Connect(names.launcherPackage, names.gameServiceAction, names.gameServiceInterface);
        if (gameServiceConnection_) co_await Refresh();
        isBound = gameServiceConnection_ != nullptr;
    } catch (const std::exception& error) {
        engine::LogError("Error Initialize HalixGameServiceProvider: {0}", error.what());
    }
    initializing_ = false;
    initializeCompleted_.Set(isBound);
}

// Ends when the service is there, or when it will never be.
engine::Task<> HalixGameServiceProvider::Ready() {
    if (!initializing_ && !co_await Initialized()) co_return;
    co_await gameServiceConnection_->WaitForConnected();
}
engine::Task<HalixGameServiceProvider::Answer> HalixGameServiceProvider::Ask(std::string method,
                                                                             std::vector<std::string> arguments) {
    if (!gameServiceConnection_) throw std::runtime_error("there is no game service");
    co_return co_await gameServiceConnection_->ServiceObject().Call(std::move(method), std::move(arguments));
}

engine::Task<> HalixGameServiceProvider::Refresh() {
    co_await Ready();
    deviceTrackingId_ = co_await Ask("getDeviceTrackingId", {});
    co_await Ready();
    customerTrackingId_ = co_await Ask("getCustomerTrackingId", {});
    engine::LogInfo("Tracking ids: device {0}, customer {1}", deviceTrackingId_.value_or("none"),
                    customerTrackingId_.value_or("none"));
}

// ---- pose models

static GameAnalyticsValue OrNull(const std::string& text) {
    return text.empty() ? nullptr : text.c_str();
}

// Whole, or an error: a part of a model would find people where nobody is.
static Bytes ReadAll(Launcher::Content& content, size_t size) {
    Bytes bytes(size);
    for (size_t done = 0; done < size;) {
        const size_t count = content.Read(std::span(bytes).subspan(done));
        if (count == 0) throw std::runtime_error(engine::Format("it ends after {0} of {1} bytes", done, size));
        done += count;
    }
    return bytes;
}

// Where the launcher keeps the model; none when it has none, or doesn't answer in time.
engine::Task<HalixGameServiceProvider::Answer> HalixGameServiceProvider::GetMLModelPath(std::string key) {
    auto& analytics = GameAnalytics::Instance();
    const double patience = gameServiceConnection_ ? gameServiceConnection_->PatienceLeft() : 0;
    co_await engine::FirstOf(Ready(), engine::UnscaledSeconds(patience));
    analytics.TrackWhenInitialized("tovik_modelota_get_model_path_start", {{"key", key}});
    std::string problem;
    try {
        if (const Answer uri = co_await Ask("getModelPath", {key})) {
            engine::LogInfo("[ModelOTA] URI: {0}", *uri);
            analytics.TrackWhenInitialized("tovik_modelota_get_model_path_success", {{"key", key}, {"uri", *uri}});
            co_return uri;
        }
    } catch (const std::exception& error) {
        problem = error.what();
    }
    engine::LogWarning("[ModelOTA] Fail to get ML model path with {0}, e: {1}", key, problem);
    analytics.TrackWhenInitialized("tovik_modelota_get_model_path_fail",
                                   {{"key", key}, {"exception", OrNull(problem)}});
    co_return std::nullopt;
}

engine::Task<std::optional<Bytes>> HalixGameServiceProvider::GetMLModel(std::string key) {
    engine::LogInfo("[ModelOTA] Model key: {0}", key);
    const Answer uri = co_await GetMLModelPath(key);
    if (!uri) co_return std::nullopt;

    auto& analytics = GameAnalytics::Instance();
    const Properties model{{"key", key}, {"uri", *uri}};
    const auto with = [&](Properties more) {
        Properties all = model;
        for (auto& [name, value] : more) all.Add(name, value);
        return all;
    };
    std::string problem;
    try {
        const std::shared_ptr<Launcher::Content> content = Launcher::Instance()->OpenContent(*uri);
        const size_t size = content->Available();
        engine::LogInfo("[ModelOTA] Model size: {0}", size);
        engine::LogInfo("[ModelOTA] Start reading bytes");
        analytics.TrackWhenInitialized("tovik_modelota_get_model_start", with({{"size_in_bytes", int(size)}}));
        Bytes bytes = co_await engine::OnPool([content, size] { return ReadAll(*content, size); });
        engine::LogInfo("[ModelOTA] End reading bytes, readCount: {0}", bytes.size());
        analytics.TrackWhenInitialized("tovik_modelota_get_model_success",
                                       with({{"size_in_bytes", int(size)},
                                             {"read_count", int(bytes.size())},
                                             {"checksum", ByteArrayExtension::GetHashSHA1(bytes)}}));
        co_return bytes;
    } catch (const std::exception& error) {
        problem = error.what();
    }
    engine::LogInfo("[ModelOTA] Failed to load model, e: {0}", problem);
    analytics.TrackWhenInitialized("tovik_modelota_get_model_fail", with({{"exception", OrNull(problem)}}));
    co_return std::nullopt;
}

// ---- the analytics service

engine::Task<> HalixGameAnalyticsServiceProvider::Initialize() {
    bool isBound = false;
    try {
        const auto& names = ConsoleConfig::Instance();
        analyticsServiceConnection_ = AidlServiceConnection::Connect(
            names.launcherPackage, names.analyticsServiceAction, names.analyticsServiceInterface);
        if (analyticsServiceConnection_) co_await analyticsServiceConnection_->WaitForConnected();
        isBound = analyticsServiceConnection_ != nullptr;
    } catch (const std::exception& error) {
        engine::LogError("Error Initialize HalixGameAnalyticsServiceProvider: {0}", error.what());
    }
    initializeCompleted_.Set(isBound);
}

engine::Task<> HalixGameAnalyticsServiceProvider::Send(std::string method, Arguments arguments) {
    (void)co_await Initialized();
    if (analyticsServiceConnection_)
        (void)co_await analyticsServiceConnection_->ServiceObject().Call(std::move(method), arguments());
}
void HalixGameAnalyticsServiceProvider::SendEvent(const std::string& name, const Record& props, MergeProps mergeProps) {
    Send("track", [this, name, props, mergeProps = std::move(mergeProps)] {
        const Properties merged = mergeProps();
        return std::vector{name, props.ToText(*converterRegistry_, &merged)};
    }).Forget();
}

template <class E>
static std::string NameOf(E value) {
    return std::string(engine::EnumName(value));
}
void HalixGameAnalyticsServiceProvider::SendPlaySessionEvent(PlaySessionEvent event, const SessionData& session,
                                                             const PlaySessionDetails& details, const Record& props) {
    SendEvent("play_session_event", props, [=] {
        return Properties{{"play_session_id", session.SessionId}, {"duration", float(session.OnlineDurationInSec())},
                          {"play_session_state", NameOf(event)},  {"content_name", details.Screen},
                          {"players", details.NumPlayers},        {"game_mode", details.GameMode}};
    });
}
void HalixGameAnalyticsServiceProvider::SendAppSessionEvent(AppSessionEvent event, const SessionData& session) {
    Send("track", [=] {
        const Properties properties{{session.SessionType + "_session_id", session.SessionId},
                                    {"duration", float(session.OnlineDurationInSec())},
                                    {"session_state", NameOf(event)}};
        return std::vector<std::string>{"app_session_event", properties.ToJsonString()};
    }).Forget();
}
void HalixGameAnalyticsServiceProvider::SendErrorEvent(ErrorTypeEvent errorType, const Record& props) {
    SendEvent("error", props, [=] { return Properties{{"type", NameOf(errorType)}}; });
}
void HalixGameAnalyticsServiceProvider::SendScreenEvent(const std::string& screen, const Record& props) {
    SendEvent("screen", props, [=] { return Properties{{"screen_id", screen}}; });
}
void HalixGameAnalyticsServiceProvider::Track(const std::string& eventName, const Record& props) {
    SendEvent("c_" + eventName, props, [] { return Properties{{"custom_event", true}}; });
}

// What is known of the player; the keys begin with the name of this game.
static std::string PeoplePrefix() {
    return ConsoleConfig::Instance().applicationIdentifier + "_";
}
void HalixGameAnalyticsServiceProvider::SendProfile(const char* method, const Record& props) {
    Send(method, [this, props] {
        return std::vector{props.ToText(*converterRegistry_, nullptr, PeoplePrefix())};
    }).Forget();
}
void HalixGameAnalyticsServiceProvider::SendProfileProperty(const char* method, const std::string& propertyName,
                                                            const Record& props) {
    Send(method, [this, propertyName, props] {
        return std::vector{PeoplePrefix() + propertyName, props.ToText(*converterRegistry_)};
    }).Forget();
}
void HalixGameAnalyticsServiceProvider::PeopleUnsetProperty(const std::string& propertyName) {
    Send("peopleUnsetProperty", [=] { return std::vector{PeoplePrefix() + propertyName}; }).Forget();
}

}  // namespace Halix::AppSupport
