#include "game/menus/songs/music_preview_controller.h"

#include "engine/animation/tween.h"
#include "engine/base/scoped_flag.h"
#include "engine/sound/clip.h"
#include "engine/sound/sound_source.h"
#include "game/content/asset_cache.h"

template struct engine::Registered<Durazi::MusicPreviewController>;

namespace Durazi {

void MusicPreviewController::Fields(engine::FieldList& f) {
    FIELDS(f, audioSource, musicVolume, musicFadeInDuration, musicFadeOutDuration, autoLooping);
}

// ---- playing

void MusicPreviewController::StartRunning() {
    isRunning_ = true;
    PlayCurClipIfRunning();
}
engine::Task<> MusicPreviewController::StopRunning(bool instantly, float duration) {
    isRunning_ = false;
    if (instantly)
        audioSource->Stop();
    else
        co_await FadeOut(duration);
}
void MusicPreviewController::SwitchToMusic(engine::Asset<engine::Clip> clip) {
    curClip_ = std::move(clip);
    PlayCurClipIfRunning();
}

void MusicPreviewController::PlayCurClipIfRunning() {
    if (!isRunning_) return;
    isAutoFadingOut_ = false;
    engine::RewindTweens(*audioSource);
    audioSource->Stop();
    audioSource->volume = 0;
    audioSource->clip = curClip_;
    engine::TweenTo(*audioSource, audioSource->volume, musicVolume, musicFadeInDuration);
    audioSource->Play();
}

void MusicPreviewController::OnUpdate() {
    if (!isRunning_ || isAutoFadingOut_ || !curClip_) return;
    if (curClip_->Length() < audioSource->Position() + musicFadeInDuration) FadeOutAndBeginAgain().Forget();
}
engine::Task<> MusicPreviewController::FadeOutAndBeginAgain() {
    isAutoFadingOut_ = true;  // until the clip or another one begins
    const engine::Asset<engine::Clip> clip = curClip_;
    co_await FadeOut(musicFadeOutDuration);
    isAutoFadingOut_ = false;
    if (autoLooping && clip == curClip_) PlayCurClipIfRunning();
}
engine::Task<> MusicPreviewController::FadeOut(float duration) {
    engine::KillTweens(*audioSource);
    co_await engine::TweenTo(*audioSource, audioSource->volume, 0, duration);
    audioSource->Stop();
}

// ---- loading

engine::Task<> MusicPreviewController::TrySwitchMusic(engine::Address<engine::Clip> address) {
    pendingAddress_ = std::move(address.name);
    if (isLoading_) co_return;
    const engine::ScopedFlag loading(isLoading_);
    while (pendingAddress_) {
        const auto clip = co_await TryGetMusicHandle(*std::exchange(pendingAddress_, {}));
        if (clip->Length() > 0) SwitchToMusic(clip);  // a damaged one is silent: the one before it goes on
    }
}
engine::Task<engine::Asset<engine::Clip>> MusicPreviewController::TryGetMusicHandle(std::string address) {
    auto [isKept, clip] = musicPreviewCache_.Get(address);
    if (isKept) co_return clip;
    clip = co_await AddressableAssetManager::Instance()->GetMusicPreviewAudioClipHandle({address});
    musicPreviewCache_.Add(address, clip);
    co_return clip;
}

}  // namespace Durazi
