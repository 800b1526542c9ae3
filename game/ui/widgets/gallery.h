// A row of items that players swipe through: one stands in the middle at full size, its neighbours shrink, give way to
// the side and turn. Its position is 0 with the first item in the middle and 1 with the last.
#pragma once
#include <functional>

#include "engine/objects/scene.h"

namespace engine {
class Scrollbar;
class Slider;
class Text;
}  // namespace engine

namespace Durazi {

class GalleryPaginationView;

class GalleryItemView final : public engine::Component {
public:
    std::string paginationTitle;  // on the page indicator
    int index = 0;                // in its gallery
    void Fields(engine::FieldList& f) override { FIELDS(f, paginationTitle); }

    // How far it is from the middle: as a part of what is seen, and in items, from 1 on always 1.
    float Progress() const { return progress_; }
    float ProgressLinear() const { return progressLinear_; }
    void UpdateProgress(float value, float linearValue);
    engine::Event<float, float> ProgressChanged;

private:
    float progress_ = 1, progressLinear_ = 1;
};

class GallerySelectionManager final : public engine::Component {
public:
    enum class ScrollAxis { Horizontal, Vertical };
    enum class DisplacementType { Normal, Linear, Circular };
    enum class IndicatorType { None, Slider, Scrollbar, Pagination };
    enum class LevelTitleFormat { None, Number, NumberAndCount };
    enum class HorizontalAlignment { Center, Left, Right };
    enum class VerticalAlignment { Center, Top, Bottom };

    std::vector<engine::Ref<GalleryItemView>> items;
    engine::Ref<engine::Node> galleryChild;    // moves with the position
    engine::Ref<engine::Node> itemsContainer;  // inside it; keeps the row in the middle while items shrink
    bool hasScaleTransition = false;
    float minScaleDownValue = .8f;
    bool linearScale = false;  // shrink within one item, not within half of what is seen
    bool hasDisplacementTransition = false;
    DisplacementType displacementType = DisplacementType::Normal;
    float maxDisplacementPos = 0;
    float itemsWidth = 300, itemsHeight = 300, spaceBetweenItems = 20;
    float normalAnimateSpeed = 30;  // frames from one item to another
    ScrollAxis scrollAxis = ScrollAxis::Horizontal;
    bool reverseOrder = false;
    int activeItems = 5;  // seen at a time
    int startLevel = 0;
    bool hasRotationOverZ = false, linearRotation = false;
    float maxRotationZ = 45;  // degrees
    bool infiniteLoop = false;
    HorizontalAlignment horizontalAlignment = HorizontalAlignment::Center;
    VerticalAlignment verticalAlignment = VerticalAlignment::Center;
    IndicatorType indicatorType = IndicatorType::None;
    engine::Ref<engine::Slider> slider;
    engine::Ref<engine::Scrollbar> scrollbar;
    engine::Ref<GalleryPaginationView> galleryPagination;
    LevelTitleFormat levelTitleFormat = LevelTitleFormat::None;
    engine::Ref<engine::Text> txtLevelTitle;
    int autoGenerateItemsCount = 0;
    bool freeSwipeColliderSize = false;  // players swipe in the gallery's own rectangle
    bool navigateToClickedItems = true, snapItems = true, isScrollable = true;
    float moveThreshold = .05f;                               // in the world; what moves less is a click
    std::vector<engine::Ref<engine::Node>> overlayColliders;  // rectangles in front of it

    void Fields(engine::FieldList&) override;
    void OnCreate() override { Arrange(); }  // a picture earlier than OnStart
    void OnStart() override { Announce(); }
    void OnUpdate() override;

    engine::Event<int> InitIndexSet;
    engine::Event<int, int> ConfirmedIndexChanged;  // twice the one on which it rests now
    engine::Event<int, int> QuickIndexChanged;      // from one to another, also while it moves
    engine::Event<float> GalleryPositionChanged;    // goes on beyond 1 with each round of an endless gallery
    std::function<void(int index, bool isCenter)> onItemsClickedEvent;

    int CurrentConfirmedIndex() const { return currentConfirmedIndex_; }
    int CurrentQuickIndex() const { return currentQuickIndex_; }
    float HorizontalNormalizedPosition() const;  // also of a vertical one
    int GetCurrentNearestItemIndex() const;
    int GetCenterFixedItemIndex() const;  // -1 while it moves

    void ShowItem(int number, bool animate);
    void GoToPrev() { OnNavigationButtonsClick(-1); }
    void GoToNext() { OnNavigationButtonsClick(1); }
    void OnNavigationButtonsClick(int value);  // so many items on
    void OnItemsClicked(int index, bool isCenter);
    void OnSliderValueChanged() { FollowControl(); }
    void OnScrollbarValueChanged() { FollowControl(); }
    void AnnounceInitIndex(int index) { InitIndexSet.Raise(index); }
    void UpdateGalleryStateOnIndicator();
    void UpdateConfirmedIndex();
    void UpdateQuickIndex();

    void SetItems(std::vector<engine::Ref<GalleryItemView>> list);  // in place of the old ones, which are destroyed
    void ClearAllItems();
    void AutoGenerateItems();

private:
    enum class Touch { None, Gallery, Slider, Overlay };
    struct Press {
        Touch on = Touch::None;
        float position = 0;            // of the gallery
        engine::vec3 worldPlace{0};    // of the pointer
        float place = 0, content = 0;  // of the pointer and of the content, along the row
        std::optional<int> clicked;    // the item below the pointer; in an endless gallery not wrapped
    };
    struct ScrollAnimation {
        int index, framesLeft;
        float step;
    };
    struct Shown;  // an item in the window

    void Arrange();
    void Announce();
    void PrepareCircle();
    void PrepareMappedPositions();
    void PrepareSwipeArea();
    void PrepareIndicator();
    void PrepareItems();

    int Count() const { return int(items.size()); }
    int Wrapped(int index) const { return Count() ? (index % Count() + Count()) % Count() : 0; }
    int Half() const { return shownItems_ / 2; }
    // The row's axis as an index into vectors, and an item's size along and across it.
    int Axis() const { return scrollAxis == ScrollAxis::Vertical; }
    float Length() const { return Axis() ? itemsHeight : itemsWidth; }
    float Thickness() const { return Axis() ? itemsWidth : itemsHeight; }
    float Way() const { return reverseOrder ? -1.f : 1.f; }
    float ScaleAt(float progress, float progressLinear) const;
    void SetPosition(float position);
    int GetCenterItemIndex(float position, bool getReal) const;

    void OnGalleryPositionChange();
    float WrapAround(float position);
    std::vector<Shown> Window(float position, int first, int last) const;
    void ShowWindow(float position, int first, int last);
    float ContainerShift(float position) const;
    float CircleAt(float x) const;
    void SetDrawingOrder(int first, int last, int center);
    void UpdateTitle(float position);
    engine::Slider* Control() const;  // that follows the position; null: none
    void FollowControl();

    std::optional<engine::vec2> PointerIn(const engine::Node& node) const;
    engine::vec3 PointerInWorld() const;
    bool IsPointerOn(const engine::Node& node, const engine::Rect& area) const;
    void PointerDown();
    void HoldContent();
    void PointerHeld();
    void PointerUp();

    void SnapScrollIndex();
    void AnimateScroll(int index);
    void StepScroll();

    int shownItems_ = 4;
    float scale_ = 1, displacement_ = 0;  // at the ends of what is seen
    float scrollStep_ = 1;                // of the position, from one item to the next
    float circleCenter_ = 0, acrossPosition_ = 0;
    engine::Rect swipeArea_{};
    std::vector<float> mappedPositions_;
    std::vector<int> activeItemsArray_;
    int cycles_ = 0;  // rounds of an endless gallery
    Press press_;
    std::optional<ScrollAnimation> animation_;
    bool isScrollAnimating_ = false;  // also after a press has stopped the animation
    int currentConfirmedIndex_ = -1, currentQuickIndex_ = -1;
};

}  // namespace Durazi
