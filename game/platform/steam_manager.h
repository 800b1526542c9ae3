// The desktop store's services. This edition is sold without one: nothing here does anything.
#pragma once
#include "game/core/singleton.h"

namespace Durazi {

struct EndGameInfo;

class SteamManager final : public Singleton<SteamManager> {
public:
    bool Initialized() const { return false; }
    std::string SteamId() const { return {}; }
    void UpdatePlayRecord(const EndGameInfo&) {}
    void SetAchievement(const std::string&) {}
    void SetAchievement(const std::vector<std::string>&) {}
    void ResetAllStatsAndAchievement() {}
    void FakeSteamInitializedState(int) {}
};

}  // namespace Durazi
