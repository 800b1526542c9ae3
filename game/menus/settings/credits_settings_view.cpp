#include "game/menus/settings/credits_settings_view.h"

#include "engine/ui/scroll_area.h"
#include "engine/ui/text.h"
#include "game/content/config/game_configs_manager.h"
#include "game/ui/navigation/view_navigation.h"

template struct engine::Registered<Durazi::CreditsParagraph>;
template struct engine::Registered<Durazi::CreditsSettingsView>;

namespace Durazi {

void CreditsParagraph::Fields(engine::FieldList& f) {
    FIELDS(f, text, defaultFont);
}
void CreditsParagraph::SetText(const std::string& value) {
    text->text = value;
}
void CreditsParagraph::SetUseDefaultFont(bool value) {
    if (value) text->font = defaultFont;
}

void CreditsSettingsView::Fields(engine::FieldList& f) {
    SimpleCanvasView::Fields(f);
    FIELDS(f, creditsContentContainer, spacingTemplate, titleTemplate, paragraphTemplate, smallParagraphTemplate,
           creditsConfigs, musicCreditsConfig, scrollRect);
}

// ---- the column

static void AddSection(const CreditsConfigSection& section, std::vector<CreditsContentItem>& items) {
    using Spacing = CreditsContentSpacingItem;
    items.push_back(CreditsContentTitleItem{section.title, section.useDefaultFont});
    items.push_back(Spacing{10});
    for (auto& line : section.lines) {
        items.push_back(CreditsContentParagraphItem{line});
        if (line.isSmallText) items.push_back(Spacing{20});
        items.push_back(Spacing{6});
    }
    items.push_back(Spacing{21});
}
std::vector<CreditsContentItem> CreditsSettingsView::GenerateAllItems() const {
    std::vector<CreditsContentItem> items{CreditsContentSpacingItem{20}};
    for (auto& section : creditsConfigs[EditionBehaviour::GetPlatformCategory()]->sections) {
        if (section.title != allMusicSectionIdentifier) {
            AddSection(section, items);
            continue;
        }
        const auto songs = GameConfigsManager::Instance()->musicMenuData.GetIncludedMusicIdSet();
        for (auto& songSection : musicCreditsConfig->CreateCreditsSections(songs)) AddSection(songSection, items);
    }
    return items;
}

void CreditsSettingsView::GenerateCreditsContent() {
    struct Maker {
        CreditsSettingsView& page;
        void operator()(const CreditsContentSpacingItem& gap) const {
            Instantiate(*page.spacingTemplate, *page.creditsContentContainer).size.y = gap.value;
        }
        void operator()(const CreditsContentTitleItem& title) const {
            Write(page.titleTemplate, title.title, title.useDefaultFont);
        }
        void operator()(const CreditsContentParagraphItem& item) const {
            const auto& line = item.line;
            Write(line.isSmallText ? page.smallParagraphTemplate : page.paragraphTemplate, line.line,
                  line.useDefaultFont);
        }
        void Write(const engine::Asset<CreditsParagraph>& design, const std::string& text, bool useDefaultFont) const {
            auto& paragraph = Instantiate(*design, *page.creditsContentContainer);
            paragraph.SetUseDefaultFont(useDefaultFont);
            paragraph.SetText(text);
        }
    };
    for (auto& item : GenerateAllItems()) std::visit(Maker{*this}, item);
}

// ---- keys

// Up and Down turn the pages, anything else leaves.
class CreditsSettingsView::CustomKeyResponder final
    : public KeyboardNavigation::AbstractCustomKeyResponder<CreditsSettingsView> {
public:
    NavigationResult HandleNavigation(NavigationKey key) override {
        const auto direction = Halix::KeyboardNavigation::DirectionOf(key);
        if (direction.axis == Halix::KeyboardNavigation::Axis::Vertical) {
            engine::ScrollArea& area = *host->scrollRect;
            const float page = area.GetNode().Area().Size().y / area.content->Area().Size().y;
            const float position = area.Position().y - page * float(direction.step);
            area.SetPosition({0, glm::clamp(position, 0.f, 1.f)});
        }
        return GetNode();
    }
    void HandleEnter() override { host->OnBackButton(); }
    void HandleBack() override { host->OnBackButton(); }
};
View::Responder* CreditsSettingsView::KeyResponder() {
    if (!customKeyResponder_) customKeyResponder_ = CustomKeyResponder::Create<CustomKeyResponder>(*this);
    return &*customKeyResponder_;
}

}  // namespace Durazi
