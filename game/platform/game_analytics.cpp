#include "game/platform/game_analytics.h"

#include "engine/async/service.h"
#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/base/random.h"

namespace Halix::Platform {

static double Now() {
    return engine::CurrentClock().SteadySeconds();
}

SessionData SessionData::Start(std::string type) {
    return {std::move(type), engine::NewUuid(), Now(), 0, true};
}
SessionData SessionData::Paused() const {
    return {SessionType, SessionId, 0, OnlineDurationInSec(), false};
}
SessionData SessionData::Resumed() const {
    return {SessionType, SessionId, Now(), Duration, true};
}
double SessionData::OnlineDurationInSec() const {
    return Duration + (IsLive ? Now() - TimerStart : 0);
}
std::string SessionData::ToString() const {
    char duration[32];
    std::snprintf(duration, sizeof duration, "%.1f", Duration);
    std::string since = IsLive ? engine::Format(" Since:{0}", float(TimerStart)) : "";
    return engine::Format("SessionData<{0} {1}s IsLive:{2}{3}>", SessionType, duration, IsLive, since);
}

GameAnalytics& GameAnalytics::Instance() {
    return engine::Service<GameAnalytics>();
}

void GameAnalytics::RegisterProvider(std::shared_ptr<GameAnalyticsServiceProvider> provider) {
    provider_ = std::move(provider);
    if (SupportCentralizedAnalytics()) provider_->RegisterAnalyticsValueConverter(converterRegistry);
    initializeCompleted_.Set();
}
engine::Task<bool> GameAnalytics::Initialized() {
    co_await initializeCompleted_.GetTask();
    co_return provider_&& co_await provider_->Initialized();
}
bool GameAnalytics::SupportCentralizedAnalytics() const {
    return provider_ && provider_->SupportCentralizedAnalytics();
}

void GameAnalytics::SendAppSessionEvent(AppSessionEvent event) {
    std::string name(engine::EnumName(event));
    engine::LogInfo("xxxx SendAppSessionEvent {0} {1}", name, appSession_ ? appSession_->ToString() : "");
    if (name.empty()) throw std::out_of_range("there is no app session event " + std::to_string(int(event)));
    if (event == AppSessionEvent::APP_START)
        appSession_ = SessionData::Start("app");
    else if (!appSession_)
        return engine::LogWarning("GameAnalytics: {0} without an app session", name);
    else
        appSession_ = event == AppSessionEvent::APP_RESUME ? appSession_->Resumed() : appSession_->Paused();

    if (provider_) provider_->SendAppSessionEvent(event, *appSession_);
    if (!appSession_->IsLive && playSession_ && playSession_->data.IsLive) SendPausePlaySessionEvent();
    if (event == AppSessionEvent::APP_STOP) appSession_.reset();
}

void GameAnalytics::SendStartPlaySessionEvent(std::string screen, int numPlayer, std::string gameMode,
                                              const AnalyticsRecord& props) {
    playSession_ = {SessionData::Start("play"), {std::move(screen), numPlayer, std::move(gameMode)}};
    if (provider_)
        provider_->SendPlaySessionEvent(PlaySessionEvent::GAME_START, playSession_->data, playSession_->details, props);
}
void GameAnalytics::ChangePlaySession(PlaySessionEvent event, SessionData (SessionData::*change)() const,
                                      const AnalyticsRecord& props) {
    if (!playSession_) return;
    playSession_->data = (playSession_->data.*change)();
    if (provider_) provider_->SendPlaySessionEvent(event, playSession_->data, playSession_->details, props);
}
void GameAnalytics::SendPausePlaySessionEvent(const AnalyticsRecord& props) {
    ChangePlaySession(PlaySessionEvent::GAME_PAUSE, &SessionData::Paused, props);
}
void GameAnalytics::SendResumePlaySessionEvent(const AnalyticsRecord& props) {
    ChangePlaySession(PlaySessionEvent::GAME_RESUME, &SessionData::Resumed, props);
}
void GameAnalytics::SendStopPlaySessionEvent(const AnalyticsRecord& props) {
    ChangePlaySession(PlaySessionEvent::GAME_STOP, &SessionData::Paused, props);
    playSession_.reset();
}

void GameAnalytics::SendErrorEvent(ErrorTypeEvent errorType, const AnalyticsRecord& props) {
    if (provider_) provider_->SendErrorEvent(errorType, props);
}
void GameAnalytics::SendScreenEvent(const std::string& screen, const AnalyticsRecord& props) {
    if (provider_) provider_->SendScreenEvent(screen, props);
}
void GameAnalytics::SendContentConsumptionEvent(ContentConsumptionEvent, const std::string&) {
    throw std::logic_error("Use SendPlaySessionEvent instead.");
}

void GameAnalytics::Track(const std::string& eventName, const AnalyticsRecord& props) {
    if (SupportCentralizedAnalytics()) provider_->Track(eventName, props);
}
void GameAnalytics::TrackWhenInitialized(const std::string& eventName, const GameAnalyticsProperties& props) {
    TrackLater(eventName, props).Forget();
}
engine::Task<> GameAnalytics::TrackLater(std::string eventName, GameAnalyticsProperties props) {
    if (co_await Initialized()) Track(eventName, props);
}
void GameAnalytics::PeopleSet(const AnalyticsRecord& props) {
    if (SupportCentralizedAnalytics()) provider_->PeopleSet(props);
}
void GameAnalytics::PeopleSetOnce(const AnalyticsRecord& props) {
    if (SupportCentralizedAnalytics()) provider_->PeopleSetOnce(props);
}
void GameAnalytics::PeopleSetProperty(const std::string& propertyName, const AnalyticsRecord& props) {
    if (SupportCentralizedAnalytics()) provider_->PeopleSetProperty(propertyName, props);
}
void GameAnalytics::PeopleSetPropertyOnce(const std::string& propertyName, const AnalyticsRecord& props) {
    if (SupportCentralizedAnalytics()) provider_->PeopleSetPropertyOnce(propertyName, props);
}
void GameAnalytics::PeopleUnsetProperty(const std::string& propertyName) {
    if (SupportCentralizedAnalytics()) provider_->PeopleUnsetProperty(propertyName);
}

}  // namespace Halix::Platform
