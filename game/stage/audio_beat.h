// Decorations that pulse with the music: on every beat they take another colour or size, then ease back.
#pragma once
#include "engine/async/event.h"
#include "engine/objects/scene.h"

namespace engine {
class Image;
class LineRenderer;
class Shape;
class SoundSource;
}  // namespace engine

namespace Durazi {

// Hears the beats of what a source plays: sudden rises of its bass.
class AudioBeatListener final : public engine::Component {
public:
    engine::Ref<engine::SoundSource> audioSource;
    engine::Event<> OnBeat;
    void Fields(engine::FieldList&) override;
    void OnUpdate() override;

private:
    float usual_ = 0;  // loudness of the bass in the last half second
    double lastBeatTime_ = -1;
};

class AudioBeatDetector final : public engine::Component {
public:
    enum class BeatProviderType { AudioVisualizerLib, MusicInfo };  // heard, or counted at a tempo

    BeatProviderType beatProviderType{};
    engine::Ref<AudioBeatListener> audioEventListener;
    float bpm = 0;
    engine::Event<> OnBeat;

    void SetBpm(float value);
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnUpdate() override;

private:
    double lastBeatTime_ = 0;  // 0: none yet
};

class AudioBeatBasedChanger : public engine::Component {
public:
    engine::Ref<AudioBeatDetector> audioBeatDetector;
    float timeToBeat = 0, restSmoothTime = 0;  // seconds to the beat's look; how much of the way back in a second

    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnUpdate() override;

protected:
    virtual engine::vec4 Get() const = 0;
    virtual void Set(engine::vec4 value) = 0;
    virtual engine::vec4 BeatValue() const = 0;
    virtual engine::vec4 RestValue() const = 0;

private:
    void StartBeat();
    // A beat that comes while it is off leaves it as it looks until the next one.
    bool isOnBeat_ = false, isMoving_ = false;
    engine::vec4 from_{0}, to_{0};
    float passed_ = 0;
};

class AudioBeatBasedScaleChanger final : public AudioBeatBasedChanger {
public:
    engine::vec3 beatScale{1}, restScale{1};
    void Fields(engine::FieldList&) override;

private:
    engine::vec4 Get() const override { return {GetNode().scale, 0}; }
    void Set(engine::vec4 value) override { GetNode().scale = value; }
    engine::vec4 BeatValue() const override { return {beatScale, 0}; }
    engine::vec4 RestValue() const override { return {restScale, 0}; }
};

class AudioBeatBasedSetColorChanger : public AudioBeatBasedChanger {
public:
    std::vector<engine::vec4> beatColors;  // one by chance; none: white
    engine::vec4 restColor{1};
    void Fields(engine::FieldList&) override;
    void SetColor(engine::vec4 value) { Set(value); }
    engine::vec4 GetColor() const { return color_; }

protected:
    virtual void OnSetColor(engine::vec4 color) = 0;

private:
    engine::vec4 Get() const override { return color_; }
    void Set(engine::vec4 value) override { OnSetColor(color_ = value); }
    engine::vec4 BeatValue() const override;
    engine::vec4 RestValue() const override { return restColor; }
    engine::vec4 color_{1};
};
class AudioBeatBasedImageSetColorChanger final : public AudioBeatBasedSetColorChanger {
public:
    std::vector<engine::Ref<engine::Image>> images;  // none: the one beside it
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

private:
    void OnSetColor(engine::vec4 color) override;
};
class AudioBeatBasedLineRendererSetColorChanger final : public AudioBeatBasedSetColorChanger {
public:
    std::vector<engine::Ref<engine::LineRenderer>> lineRenderers;
    void Fields(engine::FieldList&) override;

private:
    void OnSetColor(engine::vec4 color) override;
};
class AudioBeatBasedProceduralImageSetColorChanger final : public AudioBeatBasedSetColorChanger {
public:
    std::vector<engine::Ref<engine::Shape>> proceduralImages;
    void Fields(engine::FieldList&) override;

private:
    void OnSetColor(engine::vec4 color) override;
};

}  // namespace Durazi
