// The page indicator of a gallery: a slot for each item while they fit, otherwise "1 ... 11 12 13 ... 20".
#pragma once
#include "engine/objects/scene.h"

namespace engine {
class Text;
}

namespace Durazi {

class GallerySelectionManager;

class GalleryPaginationItem final : public engine::Component {
public:
    enum class ItemState { First, Second, Normal, Selected, SecondToLast, Last };
    enum class TextType { None, Numeric, Title };
    TextType textType = TextType::None;
    engine::Ref<engine::Node> first, second, normal, selected, secondToLast, last;  // what is seen in each state
    engine::Ref<engine::Text> txtFirst, txtSecond, textNormal, textSelected, txtSecondToLast, txtLast;

    void Fields(engine::FieldList&) override;
    void SetItemState(ItemState state);
    void SetText(const std::string& value);

private:
    ItemState itemState_ = ItemState::Selected;
};

class GalleryPaginationView final : public engine::Component {
public:
    enum class Layout { Horizontal, Vertical };
    engine::Ref<GallerySelectionManager> galleryManager;
    bool hasGalleryManager = true;  // otherwise there are totalItemsCount items
    engine::Asset<GalleryPaginationItem> itemTemplate;
    engine::Ref<engine::Node> itemsContainer;
    Layout layout = Layout::Horizontal;
    bool reverseOrder = false, isItemsClickable = true;
    float itemsWidth = 20, itemsHeight = 20, spaceBetweenItems = 5;
    int totalItemsCount = 10, firstSelectedIndex = 0;
    int visibleItems = 10;                  // slots at most
    static constexpr int minItemCount = 5;  // two at each end and one between them, where there are more items
    bool refresh = true;                    // makes the slots anew with the next selection

    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnStart() override;
    void OnEditorForceRefresh() { refresh = true; }
    void SetSelectedIndex(int value);

private:
    enum class Mode { Start, Middle, End };  // which part of the items the slots show
    int ItemCount() const;
    int LastSlot() const { return int(items_.size()) - 1; }
    void PrepareSlots();
    void MakeSlots(size_t count);
    void Select(int value);
    int ItemAt(int slot) const;
    GalleryPaginationItem::ItemState StateOf(int slot) const;
    std::string TextOf(int item) const;
    void OnPaginationItemsClick(int slot);

    std::vector<engine::Ref<GalleryPaginationItem>> items_;
    int gallerySelectedIndex_ = -1, localSelectedIndex_ = -1;  // the item, and the slot that shows it
    int shownCount_ = -1;                                      // of items, at the last selection
    bool shownReverse_ = false;
    Mode mode_ = Mode::Start;
};

}  // namespace Durazi
