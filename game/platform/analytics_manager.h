// The game's analytics hub: everything that players do passes here on its way to the device's analytics.
#pragma once
#include "game/platform/game_analytics.h"

namespace Durazi {

class AnalyticsManager {
public:
    using Properties = Halix::Platform::GameAnalyticsProperties;
    static AnalyticsManager& Instance();

    void TrackEvent(const std::string& name, const Properties& properties = {});
    void SetUserProperty(const Properties& properties, bool setOnce);   // once: keeps what is there
    void SetSuperProperty(const Properties& properties, bool setOnce);  // comes with every later event
    std::string DistinctId() const;  // of this installation in the product analytics; random, and stays

private:
    Properties superProperties_;
};

}  // namespace Durazi
