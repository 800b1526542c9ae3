#include "game/menus/shop/shop_music_preview.h"

#include "engine/sound/clip.h"
#include "engine/sound/sound_source.h"
#include "game/content/asset_cache.h"

template struct engine::Registered<Durazi::ShopTileCyclingMusicPreviewer>;
template struct engine::Registered<Durazi::DialogMusicPreviewer>;

namespace Durazi {

engine::Task<engine::Asset<engine::Clip>> ShopPreviewMusicCacheController::GetAudioClipHandle(
    engine::Address<engine::Clip> clipAddress) {
    auto [isKept, clip] = musicPreviewCache_.Get(clipAddress.name);
    if (isKept) co_return clip;
    clip = co_await AddressableAssetManager::Instance()->GetMusicPreviewAudioClipHandle(clipAddress);
    musicPreviewCache_.Add(clipAddress.name, clip);
    co_return clip;
}

// ---- the songs of a tile

void ShopTileCyclingMusicPreviewer::Fields(engine::FieldList& f) {
    FIELDS(f, minOverlap, maxOverlap, maxVolume, fadeInLength, fadeOutLength, maxPreviewLength);
}
void ShopTileCyclingMusicPreviewer::Initialize(MusicInfos inputMusicInfos) {
    musicInfos_ = std::move(inputMusicInfos);
    musicIndex_ = 0;
}
void ShopTileCyclingMusicPreviewer::SetOverlap(float amount) {
    const float range = maxOverlap - minOverlap;
    overlapFactor_ = range == 0 ? 0 : std::clamp((amount - minOverlap) / range, 0.f, 1.f);
}

void ShopTileCyclingMusicPreviewer::Bind(engine::Ref<engine::SoundSource> output,
                                         engine::Ref<ShopPreviewMusicCacheController> cacheController) {
    audioSource_ = std::move(output);
    cache_ = std::move(cacheController);
    if (musicInfos_.empty()) return;
    SetEnabled(true);
    LoadAndPlayPreview(musicIndex_, pauseTime_).Forget();
}
void ShopTileCyclingMusicPreviewer::Unbind() {
    ++revision_;
    if (!audioSource_) return;
    pauseTime_ = audioSource_->Position();
    StopAudioSource();
    SetEnabled(false);
    musicStarted.Raise(-1);
}
void ShopTileCyclingMusicPreviewer::StopAudioSource() {
    audioSource_->Stop();
    audioSource_->clip = nullptr;
    state_ = State::Inactive;
}

void ShopTileCyclingMusicPreviewer::SetMusicIndex(int newIndex) {
    musicIndex_ = newIndex;
    if (state_ == State::Inactive) return;
    if (state_ == State::Playing) StopAudioSource();
    LoadAndPlayPreview(musicIndex_, 0).Forget();
}
engine::Task<> ShopTileCyclingMusicPreviewer::LoadAndPlayPreview(int index, double startTime) {
    if (!cache_) co_return;
    state_ = State::Loading;
    const int target = ++revision_;
    const auto clip = co_await cache_->GetAudioClipHandle(musicInfos_.at(size_t(index))->musicShortAudioClipAddress);
    if (state_ != State::Loading || revision_ != target || !audioSource_) co_return;
    if (!clip || clip->Length() == 0) co_return;  // a damaged one: silent until the player goes on
    previewLength_ = std::min(clip->Length(), double(maxPreviewLength));
    musicStarted.Raise(index);
    state_ = State::Playing;
    audioSource_->clip = clip;
    audioSource_->Seek(startTime);
    ShowVolume();
    audioSource_->Play();
}

void ShopTileCyclingMusicPreviewer::OnUpdate() {
    if (state_ != State::Playing) return;
    ShowVolume();
    if (audioSource_->Position() < previewLength_) return;
    StopAudioSource();
    musicIndex_ = (musicIndex_ + 1) % int(musicInfos_.size());
    LoadAndPlayPreview(musicIndex_, 0).Forget();
}
void ShopTileCyclingMusicPreviewer::ShowVolume() {
    const double time = audioSource_->Position(), left = previewLength_ - time;
    const auto part = [](double seconds, float length) {
        return length == 0 ? 0 : std::clamp(float(seconds) / length, 0.f, 1.f);
    };
    const float fade = time < fadeInLength     ? part(time, fadeInLength)
                       : left <= fadeOutLength ? part(left, fadeOutLength)
                                               : 1;
    audioSource_->volume = fade * maxVolume * overlapFactor_;
}

// ---- in a dialog

void DialogMusicPreviewer::Fields(engine::FieldList& f) {
    FIELDS(f, musicPreviewer, previewAudioSource);
}
void DialogMusicPreviewer::Initialize(ShopTileCyclingMusicPreviewer::MusicInfos musicInfos) {
    musicPreviewer->Initialize(std::move(musicInfos));
    musicPreviewer->Bind(previewAudioSource, previewMusicCacheController_);
    musicPreviewer->SetOverlapFactor(1);
    channelIndexer_->Set(0);
}
void DialogMusicPreviewer::CleanUp() {
    musicPreviewer->Unbind();
    previewMusicCacheController_.CleanUp();
}

}  // namespace Durazi
