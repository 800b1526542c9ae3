// The game's analytics hub: every event passes here on its way to the services and to the device's own analytics.
#pragma once
#include "game/core/singleton.h"
#include "game/platform/analytics_services.h"
#include "game/platform/build_info.h"

namespace Durazi {

// The project tokens of the product-analytics service, by edition and environment.
class MixpanelConfig final : public engine::Object {
public:
    std::string productionToken, stagingToken, brevantTvToken, brevantTvStagingToken, steamProductionToken,
        marvaneProductionToken;
    const std::string& TokenOfThisEdition() const;
    void Fields(engine::FieldList&) override;
};

class AnalyticsManager final : public Singleton<AnalyticsManager> {
public:
    using Properties = ProductAnalyticsValue;  // a map, or null for none

    bool showVerboseLogs = false;
    engine::Asset<AppVersionConfig> appVersionConfig;
    engine::Asset<MixpanelConfig> mixpanelConfig;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    void TrackEvent(const std::string& rawEventName, const Properties& rawProps = {}, const std::string& prefix = {});
    void SetUserProperty(const Properties& props, bool setOnce);   // once: keeps what is there
    void SetSuperProperty(const Properties& props, bool setOnce);  // comes with every later event
    void UpdateUserIdentity(const std::string& playFabId);

private:
    engine::Task<> Initialize();
    void InitializeMixPanel();
    Properties CommonProps() const;
};

// For the functions that know one event each. A page that is shown on its own has no hub: then nobody is told.
void TrackEvent(const std::string& name, const AnalyticsManager::Properties& props = {});
void SetUserProperty(const AnalyticsManager::Properties& props, bool setOnce = false);

struct NotificationUtils {
    static bool GetAndroidNotificationPermission() { return false; }  // nobody asks for it here
    static ProductAnalyticsValue GetNotificationPermissionForAnalytics() {
        return {{"user_android_notification_permission", GetAndroidNotificationPermission()}};
    }
};

}  // namespace Durazi
