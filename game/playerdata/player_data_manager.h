// What the game knows of its player, in one place that nearly every screen reads. It grows with the records it holds.
#pragma once
#include "engine/base/storage.h"
#include "game/core/singleton.h"
#include "game/devtools/debug_settings.h"

namespace Durazi {

enum class PlatformCategory { Mobile, Steam, Brevant, Marvane, Ostrel };

class PlayerDataManager final : public Singleton<PlayerDataManager> {
public:
    void OnCreate() override;

    DebugSettings debugSettings = DebugSettings::AtStart();
    engine::Property<float> masterVolume{1}, musicVolume{1}, sfxVolume{0.7f};  // 0 to 1

    // How this edition differs from the others.
    static bool UseTvBehaviour();
    static bool UseMacOrPcBehaviour();
    static bool UseBrevantTvBehaviour();
    static bool UseMarvaneBehaviour();
    static bool UseNewSkinSystem() { return true; }
    static bool Is2PEnabled() { return true; }
    static PlatformCategory GetPlatformCategory();

    // The developer's switches are kept for whoever examines the file: no start reads them back.
    void SaveDebugSettings();
    void LoadDebugSettings();
    void ResetDebugSettings();

private:
    engine::SaveFile saveFile_{"player_data.json"};
};

}  // namespace Durazi
