#include "game/platform/analytics_manager.h"

#include "engine/async/service.h"
#include "engine/base/random.h"
#include "engine/base/storage.h"

namespace Durazi {

using Halix::Platform::GameAnalytics;

AnalyticsManager& AnalyticsManager::Instance() {
    return engine::Service<AnalyticsManager>();
}
void AnalyticsManager::TrackEvent(const std::string& name, const Properties& properties) {
    Properties all = superProperties_;
    for (auto& [key, value] : properties) all.Set(key, value);
    GameAnalytics::Instance().Track(name, all);
}
void AnalyticsManager::SetUserProperty(const Properties& properties, bool setOnce) {
    setOnce ? GameAnalytics::Instance().PeopleSetOnce(properties) : GameAnalytics::Instance().PeopleSet(properties);
}
void AnalyticsManager::SetSuperProperty(const Properties& properties, bool setOnce) {
    for (auto& [key, value] : properties)
        if (!setOnce || !superProperties_.Find(key)) superProperties_.Set(key, value);
}
std::string AnalyticsManager::DistinctId() const {
    constexpr const char* key = "productAnalyticsId";
    if (!engine::Prefs().Has(key)) engine::Prefs().SetText(key, engine::NewUuid());
    return engine::Prefs().GetText(key);
}

}  // namespace Durazi
