// Rows of pictures that go round, one of which is chosen; and the stars that tell how hard a chart is.
#pragma once
#include "engine/animation/animator.h"
#include "engine/ui/button.h"
#include "engine/ui/list_view.h"
#include "game/content/game_mode.h"
#include "game/core/string_table.h"

namespace engine {
class Image;
class Texture;
}  // namespace engine

namespace Durazi {

class DifficultyStarsConfig;
class HalixLocalizedString;

// One context serves the view and its cells: the view writes the selection, the cells read it and
// send their clicks back through the callback. Until the first selection the index is -1.
struct SimpleCarouselContext {
    int selectedIndex = -1;
    std::function<void(int)> onCellClicked;
};

// It is the content of a ScrollArea, and `endless`.
template <class Item>
class SimpleCarouselView : public engine::ListView<Item, SimpleCarouselContext> {
public:
    // Raised when the selected index really changes, whether by click, button or scrolling, and
    // with the index already wrapped into the list.
    engine::Event<int, const Item&> SelectionChanged;

    void OnCreate() override {
        this->context.onCellClicked = [this](int index) { SelectCell(index, true); };
        // Scrolling selects too, but through UpdateSelection and not SelectCell, which would start
        // another scroll.
        this->sent.Add(*this, [this](int index) { UpdateSelection(index); });
    }
    void UpdateData(std::vector<Item> items) { this->UpdateContents(std::move(items)); }

    // Counts on beyond both ends.
    void SelectCell(int index, bool animated) {
        if (this->Items().empty()) return;
        // Selects before the scroll starts. If `sent` then reports the same place, UpdateSelection
        // finds no change and stays quiet.
        UpdateSelection(index);
        // Takes the index unwrapped: from the last of 5 items, next scrolls to 5 while the
        // selection becomes 0.
        this->ScrollTo(float(index), animated ? .35f : 0).Forget();
    }
    void SelectNextCell() { SelectCell(this->context.selectedIndex + 1, true); }
    void SelectPrevCell() { SelectCell(this->context.selectedIndex - 1, true); }

private:
    void UpdateSelection(int index) {
        const int count = int(this->Items().size());
        if (count == 0) return;
        // The remainder keeps the sign in C++, hence the added count: with 5 items, -1 becomes 4
        // and 5 becomes 0.
        const int selected = (index % count + count) % count;
        // Stores the new index before Refresh and the event, so that cells and listeners which
        // read the context find it there.
        if (std::exchange(this->context.selectedIndex, selected) == selected) return;
        this->Refresh();
        SelectionChanged.Raise(selected, this->Items()[size_t(selected)]);
    }
};

// Its look is a clip that its place in the window leads through.
template <class Item>
class SimpleCarouselCell : public engine::ListCell<Item, SimpleCarouselContext> {
public:
    engine::Ref<engine::Animator> animator;
    std::string scrollAnimatorString = "scroll";
    engine::Ref<engine::Button> button;

    void Fields(engine::FieldList& f) override { FIELDS(f, Optional(animator), scrollAnimatorString, button); }
    // Puts the clip at its start until the list gives the cell a position.
    void OnEnable() override { UpdatePosition(0); }
    void Initialize() override {
        button->clicked.Add(*this, [this] {
            // Reads the index at the time of the click, so the handler stays right if the cell has
            // come to show another item.
            if (this->GetContext().onCellClicked) this->GetContext().onCellClicked(this->Index());
        });
    }
    void UpdatePosition(float position) override {
        if (animator) animator->ShowAt(scrollAnimatorString, position);
    }
    bool IsSelected() const { return this->GetContext().selectedIndex == this->Index(); }
};

// ---- pictures

struct ImageCarouselItemData {
    // Makes the type polymorphic: an item can carry more data in a derived type and be cast back
    // to it.
    virtual ~ImageCarouselItemData() = default;
    engine::Asset<engine::Texture> sprite;
    TextKey caption;  // may be absent
};
using ImageCarouselItem = std::shared_ptr<const ImageCarouselItemData>;

class ImageCarouselCell : public SimpleCarouselCell<ImageCarouselItem> {
public:
    engine::Ref<engine::Node> border, captionGroup;
    engine::Ref<engine::Image> image;
    engine::Ref<engine::Node> background;
    engine::Ref<HalixLocalizedString> captionLabel;
    void Fields(engine::FieldList&) override;
    void UpdateContent(const ImageCarouselItem& itemData) override;
};

class ImageCarouselView final : public SimpleCarouselView<ImageCarouselItem> {
public:
    engine::Ref<engine::Button> leftButton, rightButton;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
};

// ---- stars

class DifficultyStars final : public engine::Component {
public:
    std::vector<engine::Ref<engine::Graphic>> stars;
    engine::Asset<DifficultyStarsConfig> config;
    // A divisor, so it must be above 0. At 2, levels 1 and 2 light one star and level 3 lights
    // two.
    float levelsPerStar = 1;  // of which one is enough to light it

    void SetDifficultyLevel(BeatmapDifficulty difficulty, int level);
    void SetDisableColor();
    void Fields(engine::FieldList&) override;
};

}  // namespace Durazi
