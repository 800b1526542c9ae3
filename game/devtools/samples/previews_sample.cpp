// samples/previews: the moving pictures of the gameplay settings, bound to sliders in place of the settings.
#include "engine/ui/image.h"
#include "engine/ui/slider.h"
#include "game/menus/preview/gameplay_previewer.h"

using namespace engine;

namespace Durazi {

class PreviewsSample final : public Component {
public:
    struct Value {
        Ref<Slider> slider;
        Ref<Text> label;
        void Fields(FieldList& f) { FIELDS(f, slider, label); }
    };
    Asset<CatchGameplayPreviewer> catchPreview;
    Asset<SlashGameplayPreviewer> slashPreview;
    std::vector<Value> values;
    Ref<RawImage> catchPicture, slashPicture;
    void Fields(FieldList& f) override { FIELDS(f, catchPreview, slashPreview, values, catchPicture, slashPicture); }

    void OnStart() override {
        for (size_t i = 0; i < values.size(); ++i) {
            const auto show = [this, i](float value) {
                settings_.at(i).Set(value);
                const int tenths = int(std::round(value * 10));
                values[i].label->text = Format("{0}.{1}×", tenths / 10, tenths % 10);
            };
            values[i].slider->changed.Add(*this, show);
            show(values[i].slider->value);
        }
        auto& catches = Instantiate(*catchPreview, GetNode());
        catches.Initialize(settings_[0], settings_[1]);
        catchPicture->texture = catches.TargetTexture();
        auto& slashes = Instantiate(*slashPreview, GetNode());
        slashes.Initialize(settings_[2], settings_[3]);
        slashPicture->texture = slashes.TargetTexture();
    }

private:
    std::array<Property<float>, 4> settings_;
};

}  // namespace Durazi

template struct engine::Registered<Durazi::PreviewsSample>;
