// The news of the latest versions: a tab for each of them, and beside the tabs what it brought.
#pragma once
#include "game/content/config/app_info.h"
#include "game/shell/view.h"

namespace engine {
class Button;
class Graphic;
class ScrollArea;
class Text;
}  // namespace engine

namespace Durazi {

class WhatsNewPageItemView;

class WhatsNewCatalogItemView final : public engine::Component {
public:
    struct ColorSpec {
        engine::vec4 titleColor{1}, backgroundColor{1};
        void Fields(engine::FieldList& f) { FIELDS(f, titleColor, backgroundColor); }
    };
    engine::Ref<engine::Text> title;
    engine::Ref<engine::Button> button;
    engine::Ref<engine::Graphic> background;
    engine::Ref<engine::CanvasGroup> focus;  // the ring
    ColorSpec focusedSelected, unfocusedSelected, focusedDeselected, unfocusedDeselected;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    void Initialize(int inputIndex, engine::Property<int>& inputSelectedIndexProperty,
                    engine::Stream<bool> inputFocused);
    void SetText(const std::string& text);

private:
    static constexpr float fadeDuration = .2f;  // seconds of the game
    engine::Property<int>* selectedIndexProperty_ = nullptr;
    int index_ = 0;
};

class WhatsNewDialogView final : public SimpleCanvasView {
public:
    engine::Ref<engine::Button> closeButton;
    engine::Asset<WhatsNewCatalogItemView> catalogItemTemplate;
    engine::Ref<engine::Node> catalogItemContainer, pageItemContainer;
    engine::Ref<engine::ScrollArea> pageScrollRect;
    engine::Ref<engine::CanvasGroup> pageCanvasGroup, pageFocus;
    engine::Ref<engine::CanvasGroup> closeKey;  // says how keys close it, while they are used
    engine::Ref<Responder> scrollRectKeyResponder;
    engine::Asset<WhatsNewConfig> whatsNewConfig;
    EnumDictionary<WhatsNewPageItemType, engine::Asset<WhatsNewPageItemView>> pageItemTemplates;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    void Initialize();
    static std::string FinalShopItemId(const std::string& shopItemId);  // as the shop of this run names it

    ViewIdentifier Identifier() const override { return ViewIdentifier::WhatsNewDialog; }
    ControlConfig Controls() const override { return ControlConfig::None; }
    Responder* KeyResponder() override;

private:
    class CustomKeyResponder;
    enum class FocusedArea { Catalog, Page };

    void BindFocus();
    void PresentPage(int index);
    engine::Ref<WhatsNewPageItemView> CreateItemView(const WhatsNewPageItem& item);
    void SelectNeighbour(int step);
    void Close();

    std::vector<engine::Ref<WhatsNewCatalogItemView>> catalogItemViews_;
    std::vector<engine::Ref<WhatsNewPageItemView>> pageItemViews_;
    engine::Property<int> selectedIndex_;
    engine::Property<FocusedArea> currFocusedArea_{FocusedArea::Page};
    engine::Property<bool> enableFocusHighlighting_;  // without the keys both areas look as if they had the focus
    engine::Ref<Responder> customKeyResponder_;
};

}  // namespace Durazi
