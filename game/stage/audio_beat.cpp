#include "game/stage/audio_beat.h"

#include <glm/geometric.hpp>

#include "engine/base/random.h"
#include "engine/graphics/renderer.h"
#include "engine/sound/sound_source.h"
#include "engine/ui/image.h"
#include "engine/ui/shape.h"

template struct engine::Registered<Durazi::AudioBeatListener>;
template struct engine::Registered<Durazi::AudioBeatDetector>;
template struct engine::Registered<Durazi::AudioBeatBasedScaleChanger>;
template struct engine::Registered<Durazi::AudioBeatBasedImageSetColorChanger>;
template struct engine::Registered<Durazi::AudioBeatBasedLineRendererSetColorChanger>;
template struct engine::Registered<Durazi::AudioBeatBasedProceduralImageSetColorChanger>;

namespace Durazi {

void AudioBeatListener::Fields(engine::FieldList& f) {
    FIELDS(f, Optional(audioSource));
}
void AudioBeatListener::OnUpdate() {
    if (!audioSource || !audioSource->IsPlaying()) return;
    constexpr float rise = 1.4f, quiet = .02f;
    constexpr double shortest = .25;  // seconds between two beats
    std::array<float, 128> bins;      // 188 Hz each
    audioSource->Spectrum(bins);
    const float bass = std::max(bins[0], bins[1]);
    const double now = engine::Frames().Time();
    const bool isBeat = bass > quiet && bass > usual_ * rise && now >= lastBeatTime_ + shortest;
    usual_ = glm::mix(usual_, bass, std::min(float(engine::Frames().Delta()) * 4, 1.f));
    if (!isBeat) return;
    lastBeatTime_ = now;
    OnBeat.Raise();
}

void AudioBeatDetector::Fields(engine::FieldList& f) {
    FIELDS(f, beatProviderType, Optional(audioEventListener), bpm);
}
void AudioBeatDetector::OnCreate() {
    if (audioEventListener)
        audioEventListener->OnBeat.Add(*this, [this] {
            if (beatProviderType == BeatProviderType::AudioVisualizerLib) OnBeat.Raise();
        });
}
void AudioBeatDetector::SetBpm(float value) {
    bpm = value;
    if (bpm == 0 && beatProviderType == BeatProviderType::MusicInfo) engine::LogWarning("No bpm for this song");
}
void AudioBeatDetector::OnUpdate() {
    if (beatProviderType != BeatProviderType::MusicInfo) return;
    const double now = engine::Frames().FixedTime();
    if (lastBeatTime_ != 0 && (bpm <= 0 || now < lastBeatTime_ + 60 / double(bpm))) return;
    lastBeatTime_ = now;
    OnBeat.Raise();
}

void AudioBeatBasedChanger::Fields(engine::FieldList& f) {
    FIELDS(f, Optional(audioBeatDetector), timeToBeat, restSmoothTime);
}
void AudioBeatBasedChanger::OnCreate() {
    if (audioBeatDetector) audioBeatDetector->OnBeat.Add(*this, [this] { StartBeat(); });
}
void AudioBeatBasedChanger::StartBeat() {
    isOnBeat_ = true;
    isMoving_ = IsActiveAndEnabled();
    if (!isMoving_) return;
    from_ = Get();
    to_ = BeatValue();
    passed_ = 0;
}
void AudioBeatBasedChanger::OnUpdate() {
    const auto delta = float(engine::Frames().Delta());
    if (!isOnBeat_) return Set(glm::mix(Get(), RestValue(), std::clamp(restSmoothTime * delta, 0.f, 1.f)));
    if (!isMoving_) return;
    const engine::vec4 left = to_ - Get();
    if (glm::dot(left, left) < 1e-10f) {
        isOnBeat_ = isMoving_ = false;
        return;
    }
    Set(glm::mix(from_, to_, timeToBeat > 0 ? std::min(passed_ / timeToBeat, 1.f) : 1.f));
    passed_ += delta;
}

void AudioBeatBasedScaleChanger::Fields(engine::FieldList& f) {
    AudioBeatBasedChanger::Fields(f);
    FIELDS(f, beatScale, restScale);
}

void AudioBeatBasedSetColorChanger::Fields(engine::FieldList& f) {
    AudioBeatBasedChanger::Fields(f);
    FIELDS(f, beatColors, restColor);
}
engine::vec4 AudioBeatBasedSetColorChanger::BeatValue() const {
    if (beatColors.empty()) return engine::vec4(1);
    return beatColors[size_t(engine::Chance().Between(0, int(beatColors.size())))];
}

void AudioBeatBasedImageSetColorChanger::Fields(engine::FieldList& f) {
    AudioBeatBasedSetColorChanger::Fields(f);
    FIELDS(f, images);
}
void AudioBeatBasedImageSetColorChanger::OnCreate() {
    AudioBeatBasedSetColorChanger::OnCreate();
    if (auto* own = GetNode().Get<engine::Image>(); own && images.empty()) images.push_back(*own);
}
void AudioBeatBasedImageSetColorChanger::OnSetColor(engine::vec4 color) {
    for (auto& image : images) image->color = color;
}
void AudioBeatBasedLineRendererSetColorChanger::Fields(engine::FieldList& f) {
    AudioBeatBasedSetColorChanger::Fields(f);
    FIELDS(f, lineRenderers);
}
void AudioBeatBasedLineRendererSetColorChanger::OnSetColor(engine::vec4 color) {
    for (auto& line : lineRenderers) line->startColor = line->endColor = color;
}
void AudioBeatBasedProceduralImageSetColorChanger::Fields(engine::FieldList& f) {
    AudioBeatBasedSetColorChanger::Fields(f);
    FIELDS(f, proceduralImages);
}
void AudioBeatBasedProceduralImageSetColorChanger::OnSetColor(engine::vec4 color) {
    for (auto& image : proceduralImages) image->color = color;
}

}  // namespace Durazi
