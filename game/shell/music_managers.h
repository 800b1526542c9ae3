// The music of the menus follows the view stack: the source of the view on top is heard, the others fade away; and so
// is the mixer's channel that the newest indexer names.
#pragma once
#include "game/shell/view.h"

namespace engine {
class MixerGroup;
}

namespace Durazi {

class AudioMixerManagerBase : public engine::Component {
public:
    float crossFadeDuration = 0.5f;  // seconds
    static constexpr float activeVolume = 1, inactiveVolume = 0.00001f;

    static void SetVolume(const std::string& propertyName, float volume);  // a parameter of the mixer; 1 is full
    static float GetVolume(const std::string& propertyName);
    static float ToLogarithmicVolume(float volume);  // decibels
    static float ToNormalizedVolume(float logarithmicVolume);

protected:
    void StartFade();
    float FadedPart() const;  // 0 to 1

private:
    double targetStableTime_ = 0;
};

class AudioMixerChannelManager final : public AudioMixerManagerBase {
public:
    std::vector<std::string> channelVolumePropertyNames;  // parameters of the mixer, by channel
    std::string bgmVolumePropertyName;                    // the parameter of all music
    static constexpr int defaultChannelIndex = 1;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnUpdate() override;

    void PushChannelIndexer(AudioChannelIndexer channelIndexer);
    void PopChannelIndexer();
    void SetChannelIndex(int channelIndex);
    void Mute();
    void Unmute();

private:
    void FollowTopIndexer();

    std::vector<AudioChannelIndexer> channelIndexerStack_;
    engine::Property<int> channelIndex_{defaultChannelIndex};  // what the indexer on top says
    std::optional<engine::CancelSource> following_;
    int currChannelIndex_ = defaultChannelIndex;
    std::vector<float> volumeSnapshot_;
    bool channelTransitioning_ = false;
};

class AudioMixerSourceManager final : public AudioMixerManagerBase {
public:
    engine::Asset<engine::MixerGroup> activeSourceGroup, fadingInSourceGroup, fadingOutSourceGroup, inactiveSourceGroup;
    std::string fadingInVolumePropertyName, fadingOutVolumePropertyName;
    void Fields(engine::FieldList&) override;
    void OnUpdate() override;

    void PushAudioSource(engine::Ref<engine::SoundSource> source);
    void PopAudioSource();

private:
    void StartTransitioning(engine::Ref<engine::SoundSource> activating, engine::Ref<engine::SoundSource> deactivating);
    void Commit();

    std::vector<engine::Ref<engine::SoundSource>> audioSourceStack_;
    engine::Ref<engine::SoundSource> activatingSource_, deactivatingSource_;
    bool transitioning_ = false;
};

}  // namespace Durazi
