// The game's door to the device's analytics: app sessions, play sessions, screens, errors and events go to whichever
// provider was registered at start.
#pragma once
#include "engine/async/task.h"
#include "game/platform/analytics_values.h"

namespace Halix::Platform {

// Their names are sent as texts.
enum class AppSessionEvent { APP_START, APP_PAUSE, APP_RESUME, APP_STOP };
enum class PlaySessionEvent { GAME_START, GAME_PAUSE, GAME_RESUME, GAME_STOP };
enum class ErrorTypeEvent { LOGIN, CONNECTION, USER, INTERNAL, CAMERA, STORAGE };
enum class ContentConsumptionEvent { CONTENT_PLAY, CONTENT_STOP };

// A session as it was at one moment. Times are in seconds of the steady clock.
struct SessionData {
    std::string SessionType;  // "app" or "play"
    std::string SessionId;    // random; stays the same until the session ends
    double TimerStart = 0;    // when the current live stretch began; 0 when not live
    double Duration = 0;      // of the stretches before
    bool IsLive = false;

    static SessionData Start(std::string type);
    SessionData Paused() const;
    SessionData Resumed() const;
    double OnlineDurationInSec() const;  // up to now
    std::string ToString() const;        // for the log
};
struct PlaySessionDetails {
    std::string Screen;
    int NumPlayers;
    std::string GameMode;
};

class GameAnalyticsServiceProvider {
public:
    virtual ~GameAnalyticsServiceProvider() = default;
    virtual engine::Task<bool> Initialized() = 0;
    virtual void SendPlaySessionEvent(PlaySessionEvent event, const SessionData& session,
                                      const PlaySessionDetails& details, const AnalyticsRecord& props) = 0;
    virtual void SendAppSessionEvent(AppSessionEvent event, const SessionData& session) = 0;
    virtual void SendErrorEvent(ErrorTypeEvent errorType, const AnalyticsRecord& props) = 0;
    virtual void SendScreenEvent(const std::string& screen, const AnalyticsRecord& props) = 0;
    virtual bool SupportCentralizedAnalytics() = 0;
    virtual void RegisterAnalyticsValueConverter(const AnalyticsConverterRegistry& converterRegistry) = 0;
    virtual void Track(const std::string& eventName, const AnalyticsRecord& props) = 0;
    virtual void PeopleSet(const AnalyticsRecord& props) = 0;
    virtual void PeopleSetOnce(const AnalyticsRecord& props) = 0;
    virtual void PeopleSetProperty(const std::string& propertyName, const AnalyticsRecord& props) = 0;
    virtual void PeopleSetPropertyOnce(const std::string& propertyName, const AnalyticsRecord& props) = 0;
    virtual void PeopleUnsetProperty(const std::string& propertyName) = 0;
};

class GameAnalytics final : public engine::Owner {
public:
    static GameAnalytics& Instance();

    void RegisterProvider(std::shared_ptr<GameAnalyticsServiceProvider> provider);  // none: there will be none
    engine::Task<bool> Initialized();                                               // waits for the first registration
    bool SupportCentralizedAnalytics() const;
    AnalyticsConverterRegistry converterRegistry;

    void SendAppSessionEvent(AppSessionEvent event);

    // Stopping or pausing the app pauses a play too; only the game resumes it.
    void SendStartPlaySessionEvent(std::string screen, int numPlayer, std::string gameMode,
                                   const AnalyticsRecord& props = {});
    void SendPausePlaySessionEvent(const AnalyticsRecord& props = {});
    void SendResumePlaySessionEvent(const AnalyticsRecord& props = {});
    void SendStopPlaySessionEvent(const AnalyticsRecord& props = {});

    void SendErrorEvent(ErrorTypeEvent errorType, const AnalyticsRecord& props = {});
    void SendScreenEvent(const std::string& screen, const AnalyticsRecord& props = {});
    [[noreturn]] void SendContentConsumptionEvent(ContentConsumptionEvent event, const std::string& screen);

    // These reach only a provider that supports centralized analytics.
    void Track(const std::string& eventName, const AnalyticsRecord& props = {});
    // For whoever may be earlier than the provider: waits for it beside the caller.
    void TrackWhenInitialized(const std::string& eventName, const GameAnalyticsProperties& props = {});
    void PeopleSet(const AnalyticsRecord& props);
    void PeopleSetOnce(const AnalyticsRecord& props);
    void PeopleSetProperty(const std::string& propertyName, const AnalyticsRecord& props);
    void PeopleSetPropertyOnce(const std::string& propertyName, const AnalyticsRecord& props);
    void PeopleUnsetProperty(const std::string& propertyName);

private:
    struct PlaySession {
        SessionData data;
        PlaySessionDetails details;
    };
    engine::Task<> TrackLater(std::string eventName, GameAnalyticsProperties props);
    void ChangePlaySession(PlaySessionEvent event, SessionData (SessionData::*change)() const,
                           const AnalyticsRecord& props);

    std::shared_ptr<GameAnalyticsServiceProvider> provider_;
    engine::TaskSource<> initializeCompleted_;
    std::optional<SessionData> appSession_;
    std::optional<PlaySession> playSession_;
};

}  // namespace Halix::Platform
