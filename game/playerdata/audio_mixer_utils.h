// Turns the player's volumes, 0 to 1, into the levels of the sound mixer.
#pragma once

namespace Durazi {

class PlayerDataManager;

namespace AudioMixerUtils {
float GetMixerVolumeValueFrom01Value(float value);  // decibels, at least -60
void SetMusicVolume(float value);
void SetSfxVolume(float value);
void SyncAudioMixerWithPlayerDataManager(const PlayerDataManager& playerDataManager);
}  // namespace AudioMixerUtils

}  // namespace Durazi
