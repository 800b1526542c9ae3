// Lets the player hear the song at which the wheel rests: a short clip that comes and goes softly, again and again.
#pragma once
#include "engine/objects/scene.h"
#include "game/core/lru_cache.h"

namespace engine {
class Clip;
class SoundSource;
}  // namespace engine

namespace Durazi {

class MusicPreviewController final : public engine::Component {
public:
    engine::Ref<engine::SoundSource> audioSource;
    float musicVolume = .5f;
    float musicFadeInDuration = 2, musicFadeOutDuration = 2;  // seconds; so long before its end it begins to fade
    bool autoLooping = true;
    void Fields(engine::FieldList&) override;
    void OnUpdate() override;

    const engine::Ref<engine::SoundSource>& AudioSource() const { return audioSource; }
    void StartRunning();  // nothing sounds before
    engine::Task<> StopRunning(bool instantly, float duration = 0);
    // One clip is loaded at a time. Of those that are asked for meanwhile, only the last one follows.
    engine::Task<> TrySwitchMusic(engine::Address<engine::Clip> address);
    void SwitchToMusic(engine::Asset<engine::Clip> clip);

private:
    engine::Task<engine::Asset<engine::Clip>> TryGetMusicHandle(std::string address);
    void PlayCurClipIfRunning();
    engine::Task<> FadeOut(float duration);
    engine::Task<> FadeOutAndBeginAgain();

    engine::Asset<engine::Clip> curClip_;
    bool isRunning_ = false, isAutoFadingOut_ = false, isLoading_ = false;
    std::optional<std::string> pendingAddress_;
    LRUCache<std::string, engine::Asset<engine::Clip>> musicPreviewCache_{2};
};

}  // namespace Durazi
