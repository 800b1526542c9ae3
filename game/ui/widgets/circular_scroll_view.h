// The wheel of songs: an endless list whose items stand on the top of a circle. The one in front is upright and at full
// size; the others fall away to both sides, turned and smaller.
#pragma once
#include "engine/async/stream.h"
#include "engine/ui/layout.h"
#include "engine/ui/pointer.h"

namespace engine {
class Slider;
}

namespace Halix::UI {

struct ItemPlacement {
    engine::vec2 itemSize{0};     // of the one in front
    float radius = 0, angle = 0;  // of the wheel; between neighbours, in radians
    float scaleDeltaPerItem = 0;  // the part of the size that an item loses with each place from the front
    void Fields(engine::FieldList& f) { FIELDS(f, itemSize, radius, angle, scaleDeltaPerItem); }

    struct Place {
        engine::vec2 position;  // seen from the front's
        float rotation;         // degrees
        engine::vec2 size;
    };
    Place Compute(float offset) const;  // in places from the front, to the left below 0
};

class CircularScrollViewItem : public engine::Component {
public:
    int index = 0;
    float Displacement() const { return displacement_; }  // in places from the front, whatever side
    void SetDisplacement(float value);

protected:
    virtual void DisplacementUpdated(float) {}

private:
    float displacement_ = 0;
};

class CircularScrollView final : public engine::Component, public engine::DragHandler, public engine::ClickHandler {
public:
    ItemPlacement itemPlacement;
    int numActiveItems = 0;   // on each side of the position; no other item exists for the player
    float dragItemSize = 50;  // how far the pointer moves for one item
    engine::Ref<engine::Slider> slider;

    using Items = std::vector<engine::Ref<CircularScrollViewItem>>;
    Items items;
    void AddItems(const Items& newItems);  // they become children of the view
    // Each is made when it first comes into sight; until then it is absent in `items`.
    void AddItems(int count, std::function<CircularScrollViewItem&(int index)> make);
    void RemoveLastItem();  // and destroys it
    void ClearItems();

    void ShowItem(int index, bool animate);  // the shorter way round
    void GoToNext() { SetTargetPosition(targetPosition_ + 1, position_); }
    void GoToPrev() { SetTargetPosition(targetPosition_ - 1, position_); }
    void ClickItem();  // the one that the wheel heads for
    engine::Event<int> ItemClicked;

    // Counted in items. The position goes on beyond both ends, the normalized one is at least 0 and below their number.
    float Position() const { return position_; }
    float NormalizedPosition() const { return normalizedPosition_.Get(); }
    int QuickIndex() const { return quickIndex_.Get(); }          // of the nearest item, also while the wheel moves
    int ConfirmedIndex() const { return confirmedIndex_.Get(); }  // of the item on which it rested last
    const engine::Property<float>& PositionProperty() const { return positionProperty_; }
    const engine::Property<float>& NormalizedPositionProperty() const { return normalizedPosition_; }
    const engine::Property<int>& QuickIndexProperty() const { return quickIndex_; }
    const engine::Property<int>& ConfirmedIndexProperty() const { return confirmedIndex_; }

    float AdditionalScale() const { return additionalScale_; }
    void SetAdditionalScale(float);

    void Fields(engine::FieldList&) override;
    void OnStart() override;
    void OnUpdate() override;
    void OnDisable() override;

private:
    // A drag on the wheel or on its slider.
    struct Drag {
        bool isOnSlider;
        float positionAtBegin;
        float sliderValueAtBegin = 0;
        engine::vec2 anchor{0}, lastPointer{0};
        float distance = 0;     // along the pointer's way
        double expiryTime = 0;  // until then a short way is a click
    };

    int Count() const { return int(items.size()); }
    int Wrap(int index) const;
    void SetPosition(float);
    void SetTargetPosition(int newTargetPosition, float newPosition);
    void ChangeItems(const std::function<void()>& change);
    void AddContainer(const engine::Ref<CircularScrollViewItem>& item);
    void Fill(int index, CircularScrollViewItem& item);
    float FindOptimalDiffTo(int targetIndex) const;
    void UpdateItemPlacements();
    void HandleClick(engine::vec2 point);
    void WireSlider();
    std::optional<float> TickDrag(const engine::PointerEvent&);  // the new position

    void OnBeginDrag(const engine::PointerEvent&) override;
    void OnDrag(const engine::PointerEvent&) override;
    void OnEndDrag(const engine::PointerEvent&) override;
    void OnPointerClick(const engine::PointerEvent&) override;

    std::vector<engine::Ref<engine::Node>> itemContainers_;  // one for each item
    std::function<CircularScrollViewItem&(int index)> makeItem_;
    std::vector<int> active_, wasActive_;  // which of them are shown, from left to right
    int targetPosition_ = 0;
    bool stabilized_ = false;  // the position stands on the target
    float position_ = 0, additionalScale_ = 1, prevSliderValue_ = 0;
    engine::Property<float> positionProperty_, normalizedPosition_;
    engine::Property<int> quickIndex_, confirmedIndex_;
    std::optional<Drag> drag_;
    engine::vec2 lastTurn_{0};    // where a click turned the wheel
    double lastTurnExpiry_ = -1;  // until then another one there is the same double click
};

// Makes the wheel beside it smaller or larger with the shape of the screen.
class CircularScrollViewScaler final : public engine::Component, public engine::LayoutHandler {
public:
    float widthHeightRatioDiff = 1;  // an exponent: 0 changes nothing
    engine::vec2 referenceResolution{1920, 1080};
    void Fields(engine::FieldList&) override;
    void OnDisable() override;

private:
    void BeforeLayout() override;
};

}  // namespace Halix::UI
