/*
 * Turns an endless wheel of items: it keeps a position counted in items, leads it to a whole
 * target and lays out the items near the front. A change of position ends in SetPosition, which
 * brings the normalized position, the placements, the slider and the properties up to date in that
 * order. SetTargetPosition goes through it and also decides whether the wheel rests. While nothing
 * is dragged, OnUpdate closes the way to the target; a drag moves the position directly and sets a
 * target when it ends.
 */
#include "game/ui/widgets/circular_scroll_view.h"

#include <glm/gtc/quaternion.hpp>

#include "engine/ui/canvas.h"
#include "engine/ui/slider.h"

using namespace engine;
template struct engine::Registered<Halix::UI::CircularScrollViewItem>;
template struct engine::Registered<Halix::UI::CircularScrollView>;
template struct engine::Registered<Halix::UI::CircularScrollViewScaler>;

namespace Halix::UI {

constexpr float stableThreshold = .001f;  // items: so close counts as there

static int NearestWhole(float position) {  // halves go to the even neighbour
    return int(std::nearbyint(position));
}

ItemPlacement::Place ItemPlacement::Compute(float offset) const {
    // With radius 1000 and angle .1, the right neighbour stands at about (99.8, -5) and is turned
    // by -5.7 degrees. The -1 puts the front item at the origin, so the centre of the wheel lies
    // one radius below.
    const float turn = angle * offset;
    return {.position = radius * vec2(std::sin(turn), std::cos(turn) - 1),
            .rotation = -glm::degrees(turn),
            .size = itemSize * (1 - std::abs(offset) * scaleDeltaPerItem)};
}

void CircularScrollViewItem::SetDisplacement(float value) {
    // Tells the item only of a real change. As the value starts at 0, an item that first appears
    // exactly in front gets no call.
    if (std::exchange(displacement_, value) != value) DisplacementUpdated(value);
}

void CircularScrollView::Fields(FieldList& f) {
    FIELDS(f, itemPlacement, numActiveItems, dragItemSize, Optional(slider));
}
void CircularScrollView::OnStart() {
    if (slider) WireSlider();
}

// ---- items

int CircularScrollView::Wrap(int index) const {
    const int count = Count();
    // An empty list returns the index as it is, because a remainder by 0 is undefined. With 8
    // items, -1 gives 7.
    return count == 0 ? index : (index % count + count) % count;
}

// The wheel stays at its item, or at the one that has taken its place.
void CircularScrollView::ChangeItems(const std::function<void()>& change) {
    // Whole turns must go before the count changes: at position 12 of 10 items, item 2 is in
    // front, but with 12 items the same 12 would mean item 0. An empty list keeps its position, so
    // items added after ClearItems come up near the old place.
    if (!items.empty()) position_ = NormalizedPosition();
    // A running drag started from a position in the old count, so it ends here.
    drag_.reset();
    change();
    // When the last of 10 items is in front and goes, 9 becomes 0 and the first item takes its
    // place.
    const float position = items.empty() ? position_ : std::fmod(position_, float(Count()));
    SetTargetPosition(NearestWhole(position), position);
}

void CircularScrollView::AddItems(const Items& newItems) {
    ChangeItems([&] {
        for (auto& item : newItems) AddContainer(item);
    });
}
void CircularScrollView::AddItems(int count, std::function<CircularScrollViewItem&(int index)> make) {
    // Also serves empty places left from an earlier call, and receives the index in the whole
    // wheel, not in this batch.
    makeItem_ = std::move(make);
    ChangeItems([&] {
        for (int i = 0; i < count; ++i) AddContainer(nullptr);
    });
}
void CircularScrollView::AddContainer(const Ref<CircularScrollViewItem>& item) {
    Node& container = GetNode().AddChild("itemContainer" + std::to_string(Count()));
    // Anchored at the view's pivot, so that a container's position can be compared with a point in
    // the view's coordinates, as HandleClick does.
    container.anchorMin = container.anchorMax = GetNode().pivot;
    container.SetActive(false);
    itemContainers_.push_back(container);
    // Keeps `items` and itemContainers_ equally long; the place stays empty until Fill.
    items.emplace_back();
    if (item) Fill(Count() - 1, *item);
}
void CircularScrollView::Fill(int index, CircularScrollViewItem& item) {
    item.GetNode().SetParent(*itemContainers_[size_t(index)], Keep::LocalPlace);
    item.index = index;
    items[size_t(index)] = item;
}
void CircularScrollView::RemoveLastItem() {
    if (items.empty()) return;
    ChangeItems([&] {
        itemContainers_.back()->SetActive(false);
        itemContainers_.back()->Destroy();
        itemContainers_.pop_back();
        items.pop_back();
    });
}
void CircularScrollView::ClearItems() {
    ChangeItems([&] {
        // Destroys every child of the view, not just the containers.
        for (auto& child : GetNode().Children()) child->Destroy();
        itemContainers_.clear();
        items.clear();
    });
}

// ---- where the wheel stands

void CircularScrollView::SetPosition(float position) {
    const int count = Count();
    position_ = position;
    float normalized = count == 0 ? 0 : std::fmod(position, float(count));
    // fmod keeps the sign: with 8 items, -1 stays -1 and becomes 7 here.
    if (normalized < 0) normalized += float(count);
    normalizedPosition_.Set(normalized);
    // Reads the normalized position, which must therefore be set before.
    UpdateItemPlacements();
    if (slider) {
        // The slider spans first to last item, so the way from the last back to the first stays at
        // its end: with 5 items, 4.6 gives 1. The lower bound of 1 avoids a division by 0 for a
        // single item. The value is remembered so that `changed` can tell how far the player moved
        // it.
        prevSliderValue_ = std::min(normalized, float(count - 1)) / float(std::max(count - 1, 1));
        slider->SetQuietly(prevSliderValue_);
    }
    // Rounding can reach the count: 7.6 of 8 items gives 8, which wraps to 0.
    quickIndex_.Set(count == 0 ? 0 : Wrap(NearestWhole(normalized)));
    positionProperty_.Set(position);
}

void CircularScrollView::SetTargetPosition(int newTargetPosition, float newPosition) {
    targetPosition_ = newTargetPosition;
    // Close enough counts as arrived, and the position then becomes exactly whole, so rounding
    // errors don't pile up.
    stabilized_ = std::abs(float(newTargetPosition) - newPosition) < stableThreshold;
    SetPosition(stabilized_ ? float(newTargetPosition) : newPosition);
    // Items that merely pass the front are not confirmed; QuickIndex follows those.
    if (const int index = Wrap(newTargetPosition); stabilized_ && index != ConfirmedIndex()) confirmedIndex_.Set(index);
}

void CircularScrollView::OnUpdate() {
    if (drag_ || stabilized_) return;
    const float way = position_ - float(targetPosition_);
    constexpr float slowest = 6;  // items a second
    // Speed grows with the distance but has a floor: in a frame of .02 seconds the wheel moves .24
    // items when 12 away and .12 when 3 away. Without the floor it would creep towards the target
    // ever more slowly.
    const float step = std::max(std::abs(way), slowest) * float(Frames().Delta());
    // Stops at 0, so a long frame can't carry the wheel past its target.
    const float left = std::abs(way) < stableThreshold ? 0 : std::max(std::abs(way) - step, 0.f);
    SetTargetPosition(targetPosition_, float(targetPosition_) + std::copysign(left, way));
}

float CircularScrollView::FindOptimalDiffTo(int targetIndex) const {
    const auto count = float(Count());
    const float way = float(targetIndex) - NormalizedPosition();
    // With 8 items, item 7 in front and item 1 wanted, forward is 2 and backward is 6, so the
    // result is 2. A tie goes forward. The index must lie within the list, which must not be
    // empty.
    const float forward = std::fmod(way + count, count), backward = std::fmod(count - way, count);
    return forward <= backward ? forward : -backward;
}
void CircularScrollView::ShowItem(int index, bool animate) {
    if (items.empty()) return;
    const float position = position_ + FindOptimalDiffTo(index);
    // To animate, the position stays and only the target moves; OnUpdate does the rest. Otherwise
    // the wheel jumps there at once.
    SetTargetPosition(NearestWhole(position), animate ? position_ : position);
}
void CircularScrollView::ClickItem() {
    if (!items.empty()) ItemClicked.Raise(Wrap(targetPosition_));
}

void CircularScrollView::SetAdditionalScale(float value) {
    if (std::exchange(additionalScale_, value) != value) UpdateItemPlacements();
}

void CircularScrollView::UpdateItemPlacements() {
    // Keeps the former set, so that the end of this method can hide what has left it.
    std::swap(active_, wasActive_);
    active_.clear();
    const float front = NormalizedPosition(), half = float(Count()) / 2;
    const auto reach = float(numActiveItems);
    // Rounds outwards: at front 3.4 with 2 on each side, it goes from 1 to 6.
    for (int i = int(std::floor(front - reach)); !items.empty() && i <= int(std::ceil(front + reach)); ++i) {
        const float offset = float(i) - front;
        // One bound is open and the other closed, so that an item exactly opposite the front
        // appears once: of 4 items with item 0 in front, item 2 stands at 2 and not at -2.
        if (offset <= -half || offset > half) continue;  // a short list: the item stands nearer to the front as well
        const int index = Wrap(i);
        if (!items[size_t(index)]) Fill(index, makeItem_(index));
        const auto [position, rotation, size] = itemPlacement.Compute(offset);
        Node& container = *itemContainers_[size_t(index)];
        container.position = vec3(position * additionalScale_, 0);
        container.rotation.z = rotation;
        container.size = size * additionalScale_;
        items[size_t(index)]->SetDisplacement(std::abs(offset));
        container.SetActive(true);
        active_.push_back(index);
    }
    // The former set may name items that were removed since, hence the check against the count.
    for (const int index : wasActive_)
        if (index < Count() && std::ranges::find(active_, index) == active_.end())
            itemContainers_[size_t(index)]->SetActive(false);
}

// ---- the pointer

void CircularScrollView::OnBeginDrag(const PointerEvent& event) {
    const auto point = ScreenToNode(event.position, GetNode(), event.camera);
    if (drag_ || !point) return;
    constexpr double longestClick = .3;  // seconds
    drag_ = Drag{.isOnSlider = false,
                 .positionAtBegin = position_,
                 .anchor = *point,
                 .lastPointer = *point,
                 .expiryTime = Frames().Time() + longestClick};
}
std::optional<float> CircularScrollView::TickDrag(const PointerEvent& event) {
    const auto point = ScreenToNode(event.position, GetNode(), event.camera);
    if (!drag_ || drag_->isOnSlider || !point) return {};
    // Adds up the path, so a pointer that wanders off and comes back doesn't pass for a click.
    drag_->distance += glm::distance(*point, drag_->lastPointer);
    drag_->lastPointer = *point;
    // Pulling to the right goes back: 100 units at 50 per item lower the position by 2. It counts
    // from where the drag began, not from the last event.
    return drag_->positionAtBegin - (point->x - drag_->anchor.x) / dragItemSize;
}
void CircularScrollView::OnDrag(const PointerEvent& event) {
    if (const auto position = TickDrag(event)) SetPosition(*position);
}
void CircularScrollView::OnEndDrag(const PointerEvent& event) {
    // Has to come before drag_ is emptied, as the last movement counts for the distance too.
    const auto position = TickDrag(event);
    if (!drag_ || drag_->isOnSlider) return;
    const Drag drag = *std::exchange(drag_, {});
    constexpr float shortest = 5;  // units: less is a hand that slipped while it clicked
    if (Frames().Time() < drag.expiryTime && drag.distance < shortest) {
        // Takes back the small slip. The drag never touched the target, so a wheel that was still
        // turning goes on towards it.
        SetPosition(drag.positionAtBegin);
        HandleClick(drag.lastPointer);
    } else {
        // Without a point for the last event, the wheel settles from where it stands.
        const float end = position.value_or(position_);
        SetTargetPosition(NearestWhole(end), end);
    }
}
void CircularScrollView::OnDisable() {
    // Ends the drag here and settles on the nearest item, as OnUpdate does nothing while a drag is
    // held.
    if (std::exchange(drag_, {})) SetTargetPosition(NearestWhole(position_), position_);
}

void CircularScrollView::OnPointerClick(const PointerEvent& event) {
    if (event.dragging) return;  // the end of the drag decides
    if (const auto point = ScreenToNode(event.position, GetNode(), event.camera)) HandleClick(*point);
}
void CircularScrollView::HandleClick(vec2 point) {
    constexpr double doubleClick = .4;  // seconds from click to click
    constexpr float nearby = 20;        // units
    // Who clicks twice means the item that was there, and not the one that the first click has brought there.
    const bool isSecond = Frames().Time() < lastTurnExpiry_ && glm::distance(point, lastTurn_) < nearby;
    // Works on a copy, because SetTargetPosition lays out the items again and rewrites active_.
    for (const int index : std::vector(active_)) {
        const Node& container = *itemContainers_[size_t(index)];
        const vec2 way = point - vec2(container.position);
        // Turns the point into the item's own axes, so that a tilted item can be tested as an
        // upright rectangle around its centre.
        const vec3 inside = glm::inverse(container.LocalRotation()) * vec3(way, 0);
        if (std::abs(inside.x) * 2 > container.size.x || std::abs(inside.y) * 2 > container.size.y) continue;
        if (std::abs(float(index) - NormalizedPosition()) < stableThreshold)
            ItemClicked.Raise(index);
        else if (!isSecond) {
            lastTurn_ = point;
            lastTurnExpiry_ = Frames().Time() + doubleClick;
            // Leaves the position alone, so the wheel travels to the item over the next frames.
            SetTargetPosition(NearestWhole(position_ + FindOptimalDiffTo(index)), position_);
        }
    }
}

void CircularScrollView::WireSlider() {
    slider->dragBegan.Add(*this, [this] {
        // A drag on the wheel that is already running keeps its hold.
        if (!drag_) drag_ = Drag{.isOnSlider = true, .positionAtBegin = position_, .sliderValueAtBegin = slider->value};
    });
    slider->changed.Add(*this, [this](float value) {
        const auto last = float(Count() - 1);
        if (drag_ && drag_->isOnSlider)
            return SetPosition(drag_->positionAtBegin + (value - drag_->sliderValueAtBegin) * last);
        // Outside a drag, only the difference moves the wheel, which keeps its whole turns: with
        // 11 items at position 21, going from 1 to .9 leads to 20, not to 9.
        const float position = position_ + (value - std::exchange(prevSliderValue_, value)) * last;
        SetTargetPosition(NearestWhole(position), position);
    });
    slider->dragEnded.Add(*this, [this] {
        if (!drag_ || !drag_->isOnSlider) return;
        drag_.reset();
        SetTargetPosition(NearestWhole(position_), position_);
    });
    // Brings the slider to the current position from the start.
    SetPosition(position_);
}

// ---- the shape of the screen

void CircularScrollViewScaler::Fields(FieldList& f) {
    FIELDS(f, widthHeightRatioDiff, referenceResolution);
}
void CircularScrollViewScaler::BeforeLayout() {
    Canvas* canvas = nullptr;
    // Goes on to the top without stopping, so the outermost canvas wins.
    for (Node* node = &GetNode(); node; node = node->Parent())
        if (auto* found = node->Get<Canvas>()) canvas = found;
    if (!canvas || canvas->mode == CanvasMode::World) return;
    const Camera* camera = canvas->ShownBy();
    const vec2 screen = camera ? camera->TargetSize() : ScreenSize();
    // Above 1 on a screen that is taller in shape than the reference: 1024 by 768 against 1920 by
    // 1080 gives 1.33. The lower bound keeps a screen without width from dividing by 0.
    const float ratio = screen.y * referenceResolution.x / std::max(screen.x * referenceResolution.y, 1.f);
    GetNode().Get<CircularScrollView>()->SetAdditionalScale(std::pow(ratio, widthHeightRatioDiff));
}
void CircularScrollViewScaler::OnDisable() {
    GetNode().Get<CircularScrollView>()->SetAdditionalScale(1);
}

}  // namespace Halix::UI
