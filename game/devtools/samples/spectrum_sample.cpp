// samples/spectrum: how loud each part of the music's spectrum is.
#include "engine/graphics/renderer.h"
#include "engine/sound/sound_source.h"
#include "game/stage/audio_visualizer.h"

namespace Durazi {

// Draws one upright line for each sample and lets the rings in its own tree follow the same sound
// source.
class AudioVisualizerTesting final : public engine::Component {
public:
    engine::Ref<engine::SoundSource> audioSource;
    engine::Ref<engine::Node> itemsContainer, itemBackground;  // the lines fill the background's scale
    engine::Asset<engine::LineRenderer> itemTemplate;
    int numOfSamples = 128;
    void Fields(engine::FieldList& f) override {
        FIELDS(f, audioSource, itemsContainer, itemBackground, itemTemplate, numOfSamples);
    }

    void OnStart() override {
        for (auto* ring : GetNode().GetInTree<AudioVisualizerSceneController>()) ring->Config(audioSource, nullptr, 0);
        audioSource->Play();
    }
    void OnUpdate() override {
        // Builds the lines on the first update and again whenever numOfSamples changes, so
        // audioSpectrum_ and visItems_ have one size before both are read by the same index.
        if (int(visItems_.size()) != numOfSamples) Rebuild();
        audioSource->Spectrum(audioSpectrum_);
        for (size_t i = 0; i < visItems_.size(); ++i) Show(i, audioSpectrum_[i]);
    }

private:
    void Rebuild() {
        // Clearing the list alone drops only the references, so the nodes are destroyed first.
        for (auto& item : visItems_) item->GetNode().Destroy();
        visItems_.clear();
        for (int i = 0; i < numOfSamples; ++i) {
            visItems_.push_back(Instantiate(*itemTemplate, *itemsContainer));
            // Switched on explicitly, so the template itself may be inactive.
            visItems_.back()->GetNode().SetActive(true);
        }
        audioSpectrum_.assign(visItems_.size(), 0);
    }

    void Show(size_t index, float value) {
        constexpr float visPadding = 0.5f;  // how much of its column a line fills
        // Leaves a margin of half a unit on each side. A background of 17 by 9 gives 16 by 8, and
        // 128 samples give columns of 0.125: index 0 stands at -8, index 64 at 0. A value of 0.5
        // reaches from -2 to 2, and the line is 0.0625 wide.
        const engine::vec2 room = engine::vec2(itemBackground->scale) - 1.f;
        const float column = room.x / float(numOfSamples), x = column * float(index) - room.x / 2;
        engine::LineRenderer& line = *visItems_[index];
        line.points = {{x, -room.y * value / 2, 0}, {x, room.y * value / 2, 0}};
        line.startWidth = line.endWidth = column * visPadding;
    }

    std::vector<float> audioSpectrum_;
    std::vector<engine::Ref<engine::LineRenderer>> visItems_;
};

}  // namespace Durazi

template struct engine::Registered<Durazi::AudioVisualizerTesting>;
