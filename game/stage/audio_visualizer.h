// Shows the spectrum of a song: bars and lines, each as long as its part of the spectrum is loud.
#pragma once
#include "engine/graphics/gradient.h"
#include "engine/objects/scene.h"

namespace engine {
class LineRenderer;
class SoundSource;
}  // namespace engine

namespace Durazi {

class AudioVisualizerSource final : public engine::Component {
public:
    enum class SampleStrategy { Evenly, Repeating, Shuffled };

    static constexpr int callOrder = -10;  // listens before the units read it
    engine::Ref<engine::SoundSource> audioSource;
    int numSamples = 64;

    float GetSample(int index, int total, SampleStrategy strategy) const;
    void Fields(engine::FieldList&) override;
    void OnCreate() override { samples.resize(size_t(numSamples)); }
    void OnUpdate() override;  // a song that doesn't play leaves the samples as they are

    std::vector<float> samples;
};

class AudioVisualizerUnit : public engine::Component {
public:
    using SampleStrategy = AudioVisualizerSource::SampleStrategy;

    int barIndex = 0, totalBarCount = 1;  // its place in its group
    SampleStrategy sampleStrategy = SampleStrategy::Evenly;
    engine::Ref<AudioVisualizerSource> visualizerSource;

    void Config(int aBarIndex, int aTotalBarCount, SampleStrategy aSampleStrategy);
    float Value() const { return value_; }  // 0 to 1
    void Fields(engine::FieldList&) override;
    void OnUpdate() override;

protected:
    virtual void UpdateRendering() = 0;

private:
    void UpdateValue();
    float value_ = 0, dropSpeed_ = 0;   // how much it falls in this frame
    float loudest_ = 1e-9f, full_ = 1;  // sample so far; what counts as 1, which sinks towards it
};

class AudioVisualizerBar final : public AudioVisualizerUnit {  // between the lower and the upper anchor
    void UpdateRendering() override;
};

class AudioVisualizerLine final : public AudioVisualizerUnit {
public:
    engine::Ref<engine::LineRenderer> lineRenderer;
    float maxLineLength = 1, minRatio = 0;
    bool centerAligned = false;
    void Fields(engine::FieldList&) override;

private:
    void UpdateRendering() override;
};

class AudioVisualizerUnitGroup : public engine::Component {
public:
    virtual std::vector<engine::Ref<AudioVisualizerUnit>> GetUnits() = 0;
    void SetAudioVisualizerSource(engine::Ref<AudioVisualizerSource> aVisualizerSource);
};

class AudioVisualizerBarGroup final : public AudioVisualizerUnitGroup {
public:
    std::vector<engine::Ref<AudioVisualizerBar>> bars;
    std::vector<engine::Ref<AudioVisualizerUnit>> GetUnits() override { return {bars.begin(), bars.end()}; }
    void Fields(engine::FieldList&) override;
};

// Upright lines, made once from a template.
class AudioVisualizerLineGroupPrism : public AudioVisualizerUnitGroup {
public:
    engine::Asset<AudioVisualizerLine> lineTemplate;
    float maxLineLength = 10, lineMinRatio = 0, lineWidth = 0.1f;
    bool lineIsCenterAligned = true;
    AudioVisualizerSource::SampleStrategy sampleStrategy{};
    engine::Gradient gradientColor;

    std::vector<engine::Ref<AudioVisualizerUnit>> GetUnits() override;
    void Fields(engine::FieldList&) override;
    void OnCreate() override { InitializeLinesIfNeeded(); }
    void InitializeLinesIfNeeded();

protected:
    virtual void InitializeLines() = 0;
    void AddLine(engine::Node& parent, engine::vec3 position, int index, int total, float colorAt);

private:
    std::vector<engine::Ref<AudioVisualizerUnit>> lines_;
    bool isInitialized_ = false;
};
class AudioVisualizerLineGroupCylinder final : public AudioVisualizerLineGroupPrism {
public:
    float circleRadius = 8, startAngle = 0, endAngle = 360;
    int numOfLines = 360;
    void Fields(engine::FieldList&) override;

private:
    void InitializeLines() override;
};
class AudioVisualizerLineGroupPolygonalPrism final : public AudioVisualizerLineGroupPrism {
public:
    float interval = 0.2f;                    // between two lines
    std::vector<engine::vec2> polygonPoints;  // x and z
    bool closeShape = false;
    void Fields(engine::FieldList&) override;

private:
    void InitializeLines() override;
};

class AudioVisualizerSceneController final : public engine::Component {
public:
    engine::Ref<AudioVisualizerSource> audioVisualizerSource;
    std::vector<engine::Ref<AudioVisualizerUnitGroup>> audioVisualizerGroups;
    bool autoAdjustWidthBasedOnScreenAspectRatio = false;

    void Config(engine::Ref<engine::SoundSource> audioSource, engine::Ref<engine::Node> parentObject, int layer);
    void Fields(engine::FieldList&) override;
};

}  // namespace Durazi
