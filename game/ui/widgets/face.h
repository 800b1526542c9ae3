// What a control says: an icon, a text, a smaller text beside it. What isn't given leaves no gap.
//     node shop { use: ui/tile  Face { icon: icons/shop  text: menu_shop } }
// Pages write this one line; where the parts stand and how they look is the template's business.
#pragma once
#include "engine/graphics/texture.h"
#include "engine/ui/layout.h"
#include "game/core/string_table.h"

namespace engine {
class Image;
}

namespace Durazi {

// It also lets a button give way when it is pressed, and dims one that can't be.
class Face final : public engine::Component, public engine::LayoutHandler {
public:
    engine::Asset<engine::Texture> icon;
    TextKey text, caption;

    // Code that shows names and numbers writes them here.
    engine::Ref<engine::Image> iconImage;
    engine::Ref<engine::Text> textLabel, captionLabel;

    void Say(std::pair<std::string_view, std::string_view> keys);  // of a text and a caption
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

private:
    void BeforeLayout() override;
    void ShowPress();

    std::string shownText_, shownCaption_;
    engine::Asset<engine::Texture> shownIcon_;
    bool isDim_ = false;
    std::optional<double> pressedAt_;  // in unscaled time
    engine::vec3 restScale_{1};
};

}  // namespace Durazi
