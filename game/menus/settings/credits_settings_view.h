// Who and what this game is made of: a long column of titles and lines, as the credits of this edition have them.
#pragma once
#include <variant>

#include "game/content/config/app_info.h"
#include "game/shell/view.h"

namespace engine {
class ScrollArea;
class Text;
}  // namespace engine

namespace Durazi {

struct CreditsContentTitleItem {
    std::string title;
    bool useDefaultFont = false;
};
struct CreditsContentSpacingItem {
    float value;  // canvas units
};
struct CreditsContentParagraphItem {
    CreditsLineConfig line;
};
using CreditsContentItem =
    std::variant<CreditsContentTitleItem, CreditsContentSpacingItem, CreditsContentParagraphItem>;

class CreditsParagraph final : public engine::Component {
public:
    engine::Ref<engine::Text> text;
    engine::Font defaultFont = engine::Font::Text;  // for lines that ask for it
    void SetText(const std::string& value);
    void SetUseDefaultFont(bool value);
    void Fields(engine::FieldList&) override;
};

class CreditsSettingsView final : public SimpleCanvasView {
public:
    engine::Ref<engine::Node> creditsContentContainer;
    engine::Asset<engine::Node> spacingTemplate;
    engine::Asset<CreditsParagraph> titleTemplate, paragraphTemplate, smallParagraphTemplate;
    EnumDictionary<PlatformCategory, engine::Asset<CreditsConfig>> creditsConfigs;
    engine::Asset<MusicCreditsConfig> musicCreditsConfig;
    engine::Ref<engine::ScrollArea> scrollRect;
    void Fields(engine::FieldList&) override;
    void OnStart() override { GenerateCreditsContent(); }

    // A section with this title stands for those of all songs.
    static constexpr std::string_view allMusicSectionIdentifier = "__ALL_MUSIC_SECTIONS__";
    std::vector<CreditsContentItem> GenerateAllItems() const;

    ViewIdentifier Identifier() const override { return ViewIdentifier::SettingsCredits; }
    ControlConfig Controls() const override { return ControlConfig::Back; }
    Responder* KeyResponder() override;

private:
    class CustomKeyResponder;
    void GenerateCreditsContent();

    engine::Ref<Responder> customKeyResponder_;
};

}  // namespace Durazi
