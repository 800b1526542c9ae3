#include "game/platform/analytics_manager.h"

#include "engine/async/combine.h"
#include "game/core/edition.h"
#include "game/platform/game_analytics.h"

template struct engine::Registered<Durazi::MixpanelConfig>;
template struct engine::Registered<Durazi::AnalyticsManager>;

namespace Durazi {

using Halix::Platform::GameAnalytics;

void MixpanelConfig::Fields(engine::FieldList& f) {
    FIELDS(f, productionToken, stagingToken, brevantTvToken, brevantTvStagingToken, steamProductionToken,
           marvaneProductionToken);
}
const std::string& MixpanelConfig::TokenOfThisEdition() const {
    using Build = PlatformUtils;
    if (!Build::IsProduction()) return Build::IsOnBrevantTv() ? brevantTvStagingToken : stagingToken;
    if (Build::IsOnBrevantTv()) return brevantTvToken;
    if (Build::IsOnMarvane()) return marvaneProductionToken;
    if (Build::IsSteam()) return steamProductionToken;
    return Build::IsOnIosDevice() || Build::IsOnAndroidDevice() ? productionToken : stagingToken;
}

// ---- the start

void AnalyticsManager::Fields(engine::FieldList& f) {
    FIELDS(f, showVerboseLogs, appVersionConfig, mixpanelConfig);
}
void AnalyticsManager::OnCreate() {
    Singleton::OnCreate();
    Initialize().Forget();
}

// The console of a partner may have analytics of its own, which then take the place of the product analytics.
engine::Task<> AnalyticsManager::Initialize() {
    if (PlatformUtils::IsOnMarvane() || PlatformUtils::IsOnOstrel() || PlatformUtils::IsOnBrevantTv()) {
        constexpr double patience = 5;  // seconds; a console that never answers must not keep the events back
        const auto initialized = GameAnalytics::Instance().Initialized();
        co_await engine::FirstOf(initialized, engine::UnscaledSeconds(patience));
        const bool hasAnalytics = initialized.IsDone() && initialized.Result();
        if (!hasAnalytics || !GameAnalytics::Instance().SupportCentralizedAnalytics()) InitializeMixPanel();
    } else {
        InitializeMixPanel();
    }
    BuildInformation::LoadBuildManifest();
}

void AnalyticsManager::InitializeMixPanel() {
    auto& service = ProductAnalytics::Instance();
    service.Initialize(mixpanelConfig->TokenOfThisEdition());
    engine::LogInfo("Initialized Mixpanel.");
    Properties device{{"user_mixpanel_id", service.DistinctId()}};
    device.Merge(NotificationUtils::GetNotificationPermissionForAnalytics());
    SetUserProperty(device, false);
    service.Register("user_mixpanel_id", service.DistinctId());
}

// ---- what it is told

AnalyticsManager::Properties AnalyticsManager::CommonProps() const {
    const auto& build = BuildInformation::TheInfo();
    return {{"calyra_app_version", appVersionConfig ? appVersionConfig->VersionStringForAnalytics() : ""},
            {"mixpanel_distinct_id", ProductAnalytics::Instance().DistinctId()},
            {"build_info_build_number", build.buildNumber},
            {"build_info_scm_commit_id", build.scmCommitId},
            {"build_info_scm_branch", build.scmBranch},
            {"build_info_cloud_build_target_name", build.cloudBuildTargetName}};
}

void AnalyticsManager::TrackEvent(const std::string& rawEventName, const Properties& rawProps,
                                  const std::string& prefix) {
    const std::string name = prefix + rawEventName;
    Properties props = CommonProps();
    props.Merge(rawProps);
    auto& service = ProductAnalytics::Instance();
    if (!service.IsInitialized())
        engine::LogError("Mixpanel is NOT initialized. The tracking will not succeed. Event name: {0}", name);
    service.Track(name, props);
    GameAnalytics::Instance().Track(name, props);
    CustomerEngagement::LogCustomEvent(name, props);
    if (showVerboseLogs) engine::LogInfo("Track event {0} with props: {1}", name, props.ToJsonString());
}

void AnalyticsManager::SetUserProperty(const Properties& props, bool setOnce) {
    auto& service = ProductAnalytics::Instance();
    setOnce ? service.PeopleSetOnce(props) : service.PeopleSet(props);
    for (auto& [key, value] : props.GetMembers()) CustomerEngagement::SetCustomUserAttribute(key, value);
}
void AnalyticsManager::SetSuperProperty(const Properties& props, bool setOnce) {
    auto& service = ProductAnalytics::Instance();
    for (auto& [key, value] : props.GetMembers())
        setOnce ? service.RegisterOnce(key, value) : service.Register(key, value);
}
void AnalyticsManager::UpdateUserIdentity(const std::string& playFabId) {
    CustomerEngagement::ChangeUser(playFabId);
    const Properties identity{{"user_playfab_id", playFabId}, {"user_braze_external_id", playFabId}};
    SetUserProperty(identity, false);
    SetSuperProperty(identity, false);
}

void TrackEvent(const std::string& name, const AnalyticsManager::Properties& props) {
    if (auto& hub = AnalyticsManager::Instance()) hub->TrackEvent(name, props);
}
void SetUserProperty(const AnalyticsManager::Properties& props, bool setOnce) {
    if (auto& hub = AnalyticsManager::Instance()) hub->SetUserProperty(props, setOnce);
}

}  // namespace Durazi
