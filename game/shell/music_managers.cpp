#include "game/shell/music_managers.h"

#include "engine/sound/sound.h"
#include "engine/sound/sound_source.h"
#include "game/playerdata/player_data_manager.h"

template struct engine::Registered<Durazi::AudioMixerChannelManager>;
template struct engine::Registered<Durazi::AudioMixerSourceManager>;

namespace Durazi {

float AudioMixerManagerBase::ToLogarithmicVolume(float volume) {
    return 20 * std::log10(volume);
}
float AudioMixerManagerBase::ToNormalizedVolume(float logarithmicVolume) {
    return std::pow(10.f, logarithmicVolume * 0.05f);
}
void AudioMixerManagerBase::SetVolume(const std::string& propertyName, float volume) {
    engine::Sounds().SetParameter(propertyName, ToLogarithmicVolume(volume));
}
float AudioMixerManagerBase::GetVolume(const std::string& propertyName) {
    return ToNormalizedVolume(engine::Sounds().Parameter(propertyName));
}

void AudioMixerManagerBase::StartFade() {
    targetStableTime_ = engine::Frames().Time() + crossFadeDuration;
}
float AudioMixerManagerBase::FadedPart() const {
    return float(std::clamp(1 - (targetStableTime_ - engine::Frames().Time()) / crossFadeDuration, 0., 1.));
}

// ---- channels

void AudioMixerChannelManager::Fields(engine::FieldList& f) {
    FIELDS(f, crossFadeDuration, channelVolumePropertyNames, bgmVolumePropertyName);
}
void AudioMixerChannelManager::OnCreate() {
    PushChannelIndexer(std::make_shared<engine::Property<int>>(defaultChannelIndex));
    for (size_t i = 0; i < channelVolumePropertyNames.size(); ++i) {
        volumeSnapshot_.push_back(int(i) == currChannelIndex_ ? activeVolume : inactiveVolume);
        SetVolume(channelVolumePropertyNames[i], volumeSnapshot_[i]);
    }
    ForEach(*this, channelIndex_.Changes(), [this](int index) { SetChannelIndex(index); }).Forget();
}

void AudioMixerChannelManager::PushChannelIndexer(AudioChannelIndexer channelIndexer) {
    channelIndexerStack_.push_back(std::move(channelIndexer));
    FollowTopIndexer();
}
void AudioMixerChannelManager::PopChannelIndexer() {
    if (channelIndexerStack_.size() < 2) throw std::logic_error("There is no channel indexer to pop.");
    channelIndexerStack_.pop_back();
    FollowTopIndexer();
}
void AudioMixerChannelManager::FollowTopIndexer() {
    if (following_) following_->Set();
    channelIndex_.Bind(channelIndexerStack_.back()->Values(), following_.emplace().GetTask());
}

void AudioMixerChannelManager::SetChannelIndex(int channelIndex) {
    if (channelIndex == currChannelIndex_) return;
    currChannelIndex_ = channelIndex;
    for (size_t i = 0; i < volumeSnapshot_.size(); ++i) volumeSnapshot_[i] = GetVolume(channelVolumePropertyNames[i]);
    channelTransitioning_ = true;
    StartFade();
}
void AudioMixerChannelManager::OnUpdate() {
    if (!channelTransitioning_) return;
    const float part = FadedPart();
    for (size_t i = 0; i < volumeSnapshot_.size(); ++i) {
        const float target = int(i) == currChannelIndex_ ? activeVolume : inactiveVolume;
        SetVolume(channelVolumePropertyNames[i], std::lerp(volumeSnapshot_[i], target, part));
    }
    channelTransitioning_ = part < 1;
}

void AudioMixerChannelManager::Mute() {
    SetVolume(bgmVolumePropertyName, inactiveVolume);
}
void AudioMixerChannelManager::Unmute() {
    SetVolume(bgmVolumePropertyName, std::max(PlayerDataManager::Instance()->musicVolume.Get(), inactiveVolume));
}

// ---- sources

void AudioMixerSourceManager::Fields(engine::FieldList& f) {
    FIELDS(f, crossFadeDuration, activeSourceGroup, fadingInSourceGroup, fadingOutSourceGroup, inactiveSourceGroup,
           fadingInVolumePropertyName, fadingOutVolumePropertyName);
}

static void Route(const engine::Ref<engine::SoundSource>& source, const engine::Asset<engine::MixerGroup>& group) {
    if (source) source->group = group;
}
void AudioMixerSourceManager::StartTransitioning(engine::Ref<engine::SoundSource> activating,
                                                 engine::Ref<engine::SoundSource> deactivating) {
    if (transitioning_) Commit();
    activatingSource_ = std::move(activating);
    deactivatingSource_ = std::move(deactivating);
    Route(activatingSource_, fadingInSourceGroup);
    Route(deactivatingSource_, fadingOutSourceGroup);
    transitioning_ = true;
    StartFade();
    OnUpdate();
}
void AudioMixerSourceManager::PushAudioSource(engine::Ref<engine::SoundSource> source) {
    const engine::Ref<engine::SoundSource> before = audioSourceStack_.empty() ? nullptr : audioSourceStack_.back();
    audioSourceStack_.push_back(source);
    StartTransitioning(source, before);
}
void AudioMixerSourceManager::PopAudioSource() {
    if (audioSourceStack_.empty()) throw std::logic_error("There is no audio source to pop.");
    const engine::Ref<engine::SoundSource> popped = audioSourceStack_.back();
    audioSourceStack_.pop_back();
    StartTransitioning(audioSourceStack_.empty() ? nullptr : audioSourceStack_.back(), popped);
}
void AudioMixerSourceManager::OnUpdate() {
    if (!transitioning_) return;
    const float part = FadedPart();
    SetVolume(fadingInVolumePropertyName, std::max(part, inactiveVolume));
    SetVolume(fadingOutVolumePropertyName, std::max(1 - part, inactiveVolume));
    if (part >= 1) Commit();
}
void AudioMixerSourceManager::Commit() {
    Route(activatingSource_, activeSourceGroup);
    Route(deactivatingSource_, inactiveSourceGroup);
    transitioning_ = false;
}

}  // namespace Durazi
