#include "game/playerdata/audio_mixer_utils.h"

#include "engine/sound/sound.h"
#include "game/playerdata/player_data_manager.h"

namespace Durazi {

float AudioMixerUtils::GetMixerVolumeValueFrom01Value(float value) {
    return 20 * std::log10(std::max(value, 0.001f));
}
void AudioMixerUtils::SetMusicVolume(float value) {
    for (auto parameter : {"MusicVolume", "GameplayMusicVolume"})
        engine::Sounds().SetParameter(parameter, GetMixerVolumeValueFrom01Value(value));
}
void AudioMixerUtils::SetSfxVolume(float value) {
    for (auto parameter : {"SfxVolume", "GameplaySfxVolume"})
        engine::Sounds().SetParameter(parameter, GetMixerVolumeValueFrom01Value(value));
}
void AudioMixerUtils::SyncAudioMixerWithPlayerDataManager(const PlayerDataManager& playerDataManager) {
    SetMusicVolume(playerDataManager.musicVolume.Get());
    SetSfxVolume(playerDataManager.sfxVolume.Get());
}

}  // namespace Durazi
