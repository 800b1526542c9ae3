/*
 * Lays out a swipeable row and derives its look from one number, the normalized position, which
 * isn't stored but read back from where galleryChild stands. Drags, a slider or scrollbar and
 * animations counted in frames move galleryChild; OnGalleryPositionChange then picks the window of
 * items, places them and updates title, indicator and events. Arrange has to run before that, and
 * again when the items change, as it computes the step, scales and offsets used there. In an
 * endless gallery, indexes may lie outside the list until Wrapped maps them.
 */
#include "game/ui/widgets/gallery.h"

#include <glm/geometric.hpp>

#include "engine/base/log.h"
#include "engine/input/input.h"
#include "engine/ui/canvas.h"
#include "engine/ui/slider.h"
#include "engine/ui/text.h"
#include "game/ui/widgets/gallery_pagination.h"

using namespace engine;
template struct engine::Registered<Durazi::GalleryItemView>;
template struct engine::Registered<Durazi::GallerySelectionManager>;

namespace Durazi {

void GalleryItemView::UpdateProgress(float value, float linearValue) {
    // Both values start at 1, so an item first shown exactly at the edge of the window raises
    // nothing.
    if (value == progress_ && linearValue == progressLinear_) return;
    progress_ = value;
    progressLinear_ = linearValue;
    ProgressChanged.Raise(value, linearValue);
}

void GallerySelectionManager::Fields(FieldList& f) {
    FIELDS(f, items, galleryChild, itemsContainer, hasScaleTransition, minScaleDownValue, linearScale,
           hasDisplacementTransition, displacementType, maxDisplacementPos, itemsWidth, itemsHeight, spaceBetweenItems,
           normalAnimateSpeed, scrollAxis, reverseOrder, activeItems, startLevel, hasRotationOverZ, linearRotation,
           maxRotationZ, infiniteLoop, horizontalAlignment, verticalAlignment, indicatorType, Optional(slider),
           Optional(scrollbar), Optional(galleryPagination), levelTitleFormat, Optional(txtLevelTitle),
           autoGenerateItemsCount, freeSwipeColliderSize, navigateToClickedItems, snapItems, isScrollable,
           moveThreshold, overlayColliders);
}

// ---- items

void GallerySelectionManager::SetItems(std::vector<Ref<GalleryItemView>> list) {
    // Items that are also in the new list are taken out first, or ClearAllItems would destroy
    // nodes that are about to be used again.
    std::erase_if(items, [&](auto& item) { return std::ranges::find(list, item) != list.end(); });
    ClearAllItems();
    for (auto& item : list) {
        item->GetNode().SetParent(*itemsContainer, Keep::LocalPlace);
        item->GetNode().SetAreaSize({itemsWidth, itemsHeight});
    }
    items = std::move(list);
    Arrange();
    Announce();
}
void GallerySelectionManager::ClearAllItems() {
    for (auto& item : std::exchange(items, {}))
        if (item) item->GetNode().Destroy();
}
void GallerySelectionManager::AutoGenerateItems() {
    // The count runs down to 0, so a second call adds nothing. The new items are not placed until
    // Arrange runs.
    for (; autoGenerateItemsCount > 0; --autoGenerateItemsCount) {
        Node& node = itemsContainer->AddChild("item " + std::to_string(items.size() + 1));
        node.SetAreaSize({itemsWidth, itemsHeight});
        items.push_back(node.Add<GalleryItemView>());
    }
}

// ---- beginning

void GallerySelectionManager::Arrange() {
    cycles_ = 0;
    // These are indexes into the former items. ShowWindow would otherwise use them to switch off
    // nodes in the new list, perhaps beyond its end.
    activeItemsArray_.clear();
    itemsWidth = std::abs(itemsWidth);
    itemsHeight = std::abs(itemsHeight);
    if (items.empty()) return;

    // Always even and at least 4, and one less than the window holds, since the window reaches
    // Half() items to each side of the middle. With 10 items and activeItems 7 this gives 6, so 3
    // + 1 + 3 are seen.
    shownItems_ = activeItems <= 3 ? 4 : std::max(std::min(Count(), activeItems) / 2 * 2, 4);
    if (infiniteLoop && Count() <= 3) {
        infiniteLoop = false;
        LogError("Can't support loop with less than 4 items.");
    }
    scale_ = hasScaleTransition ? glm::clamp(minScaleDownValue, 0.f, 1.f) : 1;
    displacement_ = hasDisplacementTransition ? maxDisplacementPos : 0;
    scrollStep_ = Count() > 1 ? 1 / float(Count() - 1) : 1;
    // The circle comes before the swipe area because it may reduce displacement_. ShowItem comes
    // last because it already draws, which needs mappedPositions_ and items that start out
    // inactive.
    if (displacementType == DisplacementType::Circular) PrepareCircle();
    PrepareSwipeArea();
    PrepareIndicator();
    PrepareItems();
    PrepareMappedPositions();
    startLevel = glm::clamp(startLevel, 0, Count() - 1);
    ShowItem(startLevel, false);
}

void GallerySelectionManager::PrepareIndicator() {
    if (Slider* control = Control()) {
        if (control->GetNode().Area().Size() == vec2(0))
            LogError("The {0} has no Collider!!!", indicatorType == IndicatorType::Slider ? "slider" : "scrollbar");
        // Arrange runs again with each SetItems, so the old handler goes first to keep a single
        // one.
        control->changed.Remove(*this);
        control->changed.Add(*this, [this](float) { FollowControl(); });
    }
    if (indicatorType == IndicatorType::Pagination && galleryPagination) galleryPagination->galleryManager = *this;
}

void GallerySelectionManager::PrepareItems() {
    vec2 pivot(.5f);
    const auto side = [](auto alignment) { return int(alignment) == 0 ? .5f : int(alignment) == 1 ? 0.f : 1.f; };
    // Center, Left or Top, and Right or Bottom have the values 0, 1 and 2; y points up, hence the
    // 1 - side. Shrunken items keep the aligned edge because they scale around this pivot. With
    // Top and a height of 300, acrossPosition_ is 150, which leaves the full-size item centred on
    // the gallery.
    pivot[!Axis()] = Axis() ? side(horizontalAlignment) : 1 - side(verticalAlignment);
    acrossPosition_ = Thickness() * (pivot[!Axis()] - .5f);
    for (int i = 0; i < Count(); ++i) {
        Node& node = items[size_t(i)]->GetNode();
        items[size_t(i)]->index = i;
        node.pivot = pivot;
        node.scale = {scale_, scale_, 1};
        node.rotation = vec3(0);
        node.SetActive(false);
    }
}
void GallerySelectionManager::Announce() {
    if (items.empty()) return;
    InitIndexSet.Raise(startLevel);
    // Set here so that the end of the first animation, begun by Arrange, doesn't announce the same
    // index again.
    currentConfirmedIndex_ = startLevel;
    ConfirmedIndexChanged.Raise(startLevel, startLevel);
}

// The circle goes through the item in the middle and through the last ones that are seen.
void GallerySelectionManager::PrepareCircle() {
    float reach = 0;
    for (int i = 1; i <= Half(); ++i) {
        const float scales = ScaleAt(float(i - 1) / float(Half()), i > 1) + ScaleAt(float(i) / float(Half()), 1);
        reach += spaceBetweenItems + Length() * scales / 2;
    }
    // A larger displacement would put the outermost items on the far half of the circle, which
    // CircleAt never returns. At the limit the radius equals reach. With a reach of 640 and a
    // displacement of 100, the centre lies (409600 + 10000) / 200 = 2098 away.
    if (std::abs(displacement_) > std::abs(reach)) displacement_ = std::copysign(reach, displacement_);
    if (displacement_ != 0) circleCenter_ = (reach * reach + displacement_ * displacement_) / (2 * displacement_);
}

// How much shorter the row before an item is while that item stands in the middle.
void GallerySelectionManager::PrepareMappedPositions() {
    const float lost = (1 - scale_) * Length();
    float sum = linearScale ? -lost / 2 : 0;
    mappedPositions_ = {0};
    // With a length of 300, a scale of 0.8 and Half() 2, lost is 60. The sums are then 0, 15, 60,
    // 120: up to Half() the items before the middle are only partly shrunk, after that each
    // further one costs the full 60. With linearScale they are 0, 30, 90, 150.
    for (int i = 1; i < Count(); ++i) {
        sum += i > Half() || linearScale ? lost : lost / 2 * float(2 * i - 1) / float(Half());
        mappedPositions_.push_back(sum);
    }
}

// Where players can swipe, seen from the gallery's pivot.
void GallerySelectionManager::PrepareSwipeArea() {
    const float push = displacement_, small = Thickness() * scale_;
    const int alignment = Axis() ? int(horizontalAlignment) : int(verticalAlignment);
    const bool isHigh =
        Axis() ? horizontalAlignment == HorizontalAlignment::Right : verticalAlignment == VerticalAlignment::Top;
    // From the outer edge of the full-size item to that of the farthest shrunken one. Centred,
    // with a thickness of 300, a scale of 0.8 and a push of 100, it is 150 + 100 + 120 = 370, and
    // the middle moves by 35, so the area spans -150 to 220.
    float across = Thickness() / 2 + std::abs(push) + small / 2;
    if (hasDisplacementTransition && alignment != 0)
        across = std::abs(push) + ((push > 0) == isHigh ? Thickness() : small);
    across = std::max(across, Thickness());
    vec2 size(0), middle(0);
    size[Axis()] = (Length() + spaceBetweenItems) * float(shownItems_ + 1);
    size[!Axis()] = across;
    middle[!Axis()] = (across - Thickness()) / 2 * (push < 0 ? -1.f : 1.f);
    swipeArea_ = {middle - size / 2.f, middle + size / 2.f};
}

// ---- the position

float GallerySelectionManager::HorizontalNormalizedPosition() const {
    if (Count() < 2) return 0;
    // The content moves against the order of the items. With five items of 300 and a space of 20,
    // a place of -320 gives 320 / 1280 = 0.25, the second item.
    return -Way() * galleryChild->position[Axis()] / ((spaceBetweenItems + Length()) * float(Count() - 1));
}
// The inverse of HorizontalNormalizedPosition. It only moves the content; the items look right
// again after OnGalleryPositionChange.
void GallerySelectionManager::SetPosition(float position) {
    galleryChild->position[Axis()] =
        Count() < 2 ? 0 : -Way() * (spaceBetweenItems + Length()) * float(Count() - 1) * position;
    galleryChild->position[!Axis()] = acrossPosition_;
}

// With `getReal`, -1 when the last item of an endless gallery is nearer to the middle than the first.
int GallerySelectionManager::GetCenterItemIndex(float position, bool getReal) const {
    if (!infiniteLoop) position = glm::clamp(position, 0.f, 1.f);
    if (position < 0) return getReal && -position >= scrollStep_ / 2 ? -1 : 0;
    // Rounds to the nearest item. Past the last item of an endless gallery this can be Count(),
    // which Wrapped turns into 0.
    return int(std::floor(position / scrollStep_ + .5f));
}
int GallerySelectionManager::GetCurrentNearestItemIndex() const {
    return Wrapped(GetCenterItemIndex(HorizontalNormalizedPosition(), true));
}
int GallerySelectionManager::GetCenterFixedItemIndex() const {
    // A press counts as movement even when it is on an overlay or the slider, so nothing is
    // confirmed before it is released.
    return isScrollAnimating_ || press_.on != Touch::None ? -1 : GetCurrentNearestItemIndex();
}

void GallerySelectionManager::UpdateConfirmedIndex() {
    const int index = GetCenterFixedItemIndex();
    if (index == -1 || index == currentConfirmedIndex_) return;
    currentConfirmedIndex_ = index;
    ConfirmedIndexChanged.Raise(index, index);
}
void GallerySelectionManager::UpdateQuickIndex() {
    const int index = GetCurrentNearestItemIndex();
    if (const int before = std::exchange(currentQuickIndex_, index); before != index)
        QuickIndexChanged.Raise(before, index);
}

// ---- where everything stands

float GallerySelectionManager::ScaleAt(float progress, float progressLinear) const {
    return glm::clamp(1 - (1 - scale_) * (linearScale ? progressLinear : progress), scale_, 1.f);
}

// An endless gallery begins anew after its last item. A drag and an animation go on from there.
float GallerySelectionManager::WrapAround(float position) {
    // With five items a cycle is 1.25: a position of 1.3 becomes 0.05, and -0.3 becomes 0.95.
    // Between -0.25 and 0 it is left alone, so small moves around the first item don't jump back
    // and forth. The small margin lets a position that rounding left just short of a full cycle
    // still wrap.
    const float cycle = scrollStep_ * float(Count()), nearly = scrollStep_ * 1e-3f;
    int rounds = 0;
    if (position > cycle - nearly) rounds = int((position + nearly) / cycle);
    if (position < nearly - scrollStep_) rounds = int(std::floor((position + scrollStep_ - nearly) / cycle));
    if (rounds == 0) return position;
    position -= float(rounds) * cycle;
    SetPosition(position);
    HoldContent();
    // The content has jumped by whole rounds, so the target must jump too, or the last step would
    // undo the wrap.
    if (animation_) animation_->index -= rounds * Count();
    cycles_ += rounds;
    return position;
}

void GallerySelectionManager::OnGalleryPositionChange() {
    if (items.empty()) return;
    float position = HorizontalNormalizedPosition();
    position = infiniteLoop ? WrapAround(position) : glm::clamp(position, 0.f, 1.f);

    int first = GetCenterItemIndex(position, false) - Half(), last = first + shownItems_;
    if (infiniteLoop && Count() >= shownItems_) {
        // The window has one place more than shownItems_. With just as many items as shownItems_,
        // its two ends would be the same item, so the first place is dropped.
        first += Count() == shownItems_;
    } else {
        first = std::max(first, 0);
        last = std::min(last, Count() - 1);
    }
    ShowWindow(position, first, last);
    if (spaceBetweenItems < 0) SetDrawingOrder(first, last, GetCenterItemIndex(position, true));
    UpdateTitle(position);
    UpdateGalleryStateOnIndicator();
    UpdateConfirmedIndex();
    UpdateQuickIndex();
    // Handlers get a continuous value: with five items, the first item after one round is reported
    // as 1.25 rather than 0.
    GalleryPositionChanged.Raise(position + scrollStep_ * float(Count() * cycles_));
}

struct GallerySelectionManager::Shown {
    int index;                       // beyond either end in a loop
    float progress, progressLinear;  // away from the middle: 1 at the edge of the window; 1 at the next item
    float scale, place;
};
// One beside the other, from the first to the last.
std::vector<GallerySelectionManager::Shown> GallerySelectionManager::Window(float position, int first, int last) const {
    std::vector<Shown> window;
    const float reach = Count() > 1 ? scrollStep_ * float(Half()) : 1;
    for (int i = first; i <= last; ++i) {
        const float distance = std::abs(position - scrollStep_ * float(i));
        Shown now{i, distance / reach, std::min(distance / scrollStep_, 1.f), 1, 0};
        now.scale = ScaleAt(now.progress, now.progressLinear);
        // Counted from the first item of all; those before the window are as small as can be.
        const float scaleBefore = window.empty() ? scale_ : window.back().scale;
        const float gap = spaceBetweenItems + Length() * (scaleBefore + now.scale) / 2;
        // A window that starts later still counts the items before it, all at the smallest scale.
        // With a length of 300, a space of 20 and a scale of 0.8, a window starting at a fully
        // shrunken item 2 begins at 260 + 260 = 520.
        if (!window.empty())
            now.place = window.back().place + gap;
        else if (i > 0)
            now.place = gap + float(i - 1) * (spaceBetweenItems + Length() * scale_);
        window.push_back(now);
    }
    return window;
}

void GallerySelectionManager::ShowWindow(float position, int first, int last) {
    const std::vector<Shown> window = Window(position, first, last);
    // Item 0 stays the zero point even when the window starts before it. The indexes are
    // consecutive, so it sits at -first.
    const float origin = first < 0 ? window[size_t(-first)].place : 0;

    std::vector<int> shown;
    for (auto& item : window) shown.push_back(Wrapped(item.index));
    for (const int old : std::exchange(activeItemsArray_, shown))
        if (std::ranges::find(shown, old) == shown.end()) items[size_t(old)]->GetNode().SetActive(false);

    // The content moves by a full-size step for each item, but the row is shorter because of the
    // shrunken ones; this shift makes up the difference. With the sizes above and Half() 2, item 2
    // stands at 580 when it is in the middle, and -640 + 60 + 580 = 0.
    const float shift = Way() * ContainerShift(position);
    itemsContainer->position[Axis()] = shift;
    for (auto& [index, progress, progressLinear, scale, place] : window) {
        GalleryItemView& item = *items[size_t(Wrapped(index))];
        Node& node = item.GetNode();
        const float along = Way() * (place - origin);
        float across = displacement_ * (displacementType == DisplacementType::Linear ? progressLinear : progress);
        if (displacementType == DisplacementType::Circular)
            across = CircleAt(along + shift + galleryChild->position[Axis()]);
        node.position[Axis()] = along;
        node.position[!Axis()] = across;
        node.scale = {scale, scale, 1};
        if (hasRotationOverZ)
            node.rotation.z = (linearRotation ? progressLinear : progress) * maxRotationZ *
                              (position >= scrollStep_ * float(index) ? 1.f : -1.f);
        node.SetActive(true);
        item.UpdateProgress(progress, progressLinear);
    }
}

float GallerySelectionManager::ContainerShift(float position) const {
    if (Count() < 2) return 0;
    // Blends between the mapped positions of the two items around the middle. With five items,
    // sums of 15 and 60 for items 1 and 2, and a position of 0.375, next is 2 and the shift is 15
    // + 0.5 * 45 = 37.5. Between the last item and the first of an endless gallery there is no
    // next entry, so the full loss of one item is used.
    int next = int(position / scrollStep_) + 1;
    if (!infiniteLoop) next = std::min(next, Count() - 1);
    const bool isKnown = next < Count() - 1 || (!infiniteLoop && next < Count());
    const float before = mappedPositions_[size_t(next - 1)];
    const float step = isKnown ? mappedPositions_[size_t(next)] - before : (1 - scale_) * Length();
    return before + (1 - std::abs(position - scrollStep_ * float(next)) / scrollStep_) * step;
}

float GallerySelectionManager::CircleAt(float x) const {
    if (displacement_ == 0) return 0;
    // Items farther out than the radius have no crossing; the 0 keeps the root valid and leaves
    // them level with the centre.
    const float height = std::sqrt(std::max(circleCenter_ * circleCenter_ - x * x, 0.f));
    return circleCenter_ - std::copysign(height, circleCenter_);  // of two crossings the one near the row
}

// Where items overlap, the nearer one covers the farther.
void GallerySelectionManager::SetDrawingOrder(int first, int last, int center) {
    auto bringToFront = [&](int index) {
        Node& node = items[size_t(Wrapped(index))]->GetNode();
        node.SetSiblingIndex(node.Parent()->Children().size());
    };
    // Each call puts its item in front of the others, so the middle one must come last. A window
    // from 2 to 6 around 4 is drawn as 2, 3, 6, 5, 4.
    for (int i = first; i < center; ++i) bringToFront(i);
    for (int i = last; i >= center; --i) bringToFront(i);
}

// ---- what follows the position

void GallerySelectionManager::UpdateTitle(float position) {
    if (levelTitleFormat == LevelTitleFormat::None || !txtLevelTitle) return;
    const int center = GetCenterItemIndex(position, true);
    txtLevelTitle->text = std::to_string(Wrapped(center) + 1);
    if (levelTitleFormat == LevelTitleFormat::NumberAndCount) txtLevelTitle->text += "/" + std::to_string(Count());
    const float distance = std::abs(position - scrollStep_ * float(center)) / scrollStep_;
    // The title is gone a third of an item away from the middle, so its number changes unseen at
    // the halfway point.
    txtLevelTitle->color.a = Count() == 1 ? 1 : std::max(1 - 3 * distance, 0.f);
}

Slider* GallerySelectionManager::Control() const {
    if (indicatorType == IndicatorType::Slider) return slider.Get();
    return indicatorType == IndicatorType::Scrollbar ? scrollbar.Get() : nullptr;
}
void GallerySelectionManager::UpdateGalleryStateOnIndicator() {
    if (indicatorType == IndicatorType::Pagination && galleryPagination)
        galleryPagination->SetSelectedIndex(GetCurrentNearestItemIndex());
    // Between the last item of an endless gallery and its first one, the control stays at the end that is nearer.
    const float position = HorizontalNormalizedPosition();
    // With five items, -0.1 is still nearest to the first item and gives 0, while -0.2 is nearest
    // to the last and gives 1.
    const bool isBetween = infiniteLoop && (position < 0 || position > 1);
    if (Slider* control = Control())
        control->SetQuietly(isBetween ? GetCurrentNearestItemIndex() != 0 : glm::clamp(position, 0.f, 1.f));
}
void GallerySelectionManager::FollowControl() {
    // Only a press on the control may move the gallery; changes of its value at other times are
    // ignored.
    if (press_.on != Touch::Slider) return;
    SetPosition(Control()->value);
    OnGalleryPositionChange();
}

// ---- the pointer

std::optional<vec2> GallerySelectionManager::PointerIn(const Node& node) const {
    const Camera* camera = nullptr;
    // The walk goes on to the top, so the outermost canvas decides on the camera.
    for (const Node* above = &node; above; above = above->Parent())
        if (auto* canvas = above->Get<Canvas>()) camera = canvas->RootCanvas().ShownBy();
    return ScreenToNode(Inputs().Pointer(), node, camera);
}
vec3 GallerySelectionManager::PointerInWorld() const {
    return GetNode().LocalToWorld(vec3(PointerIn(GetNode()).value_or(vec2(0)), 0));
}
bool GallerySelectionManager::IsPointerOn(const Node& node, const Rect& area) const {
    const auto place = PointerIn(node);
    return place && glm::all(glm::greaterThanEqual(*place, area.min)) && glm::all(glm::lessThanEqual(*place, area.max));
}

void GallerySelectionManager::OnUpdate() {
    if (animation_) StepScroll();
    if (items.empty()) return;
    if (Inputs().WentDown(Key::PointerLeft))
        PointerDown();
    else if (Inputs().IsHeld(Key::PointerLeft))
        PointerHeld();
    if (Inputs().WentUp(Key::PointerLeft) && !Inputs().IsHeld(Key::PointerLeft)) PointerUp();  // maybe at once
}

void GallerySelectionManager::PointerDown() {
    press_ = {};
    auto isHit = [this](const Node& node) { return IsPointerOn(node, node.Area()); };
    if (Slider* control = Control(); control && isHit(control->GetNode()))
        press_.on = Touch::Slider;
    else if (std::ranges::any_of(overlayColliders, [&](auto& node) { return node && isHit(*node); }))
        press_.on = Touch::Overlay;
    else if (IsPointerOn(GetNode(), freeSwipeColliderSize ? GetNode().Area() : swipeArea_))
        press_.on = Touch::Gallery;
    FollowControl();  // it may have moved already
    if (press_.on != Touch::Gallery) return;
    // isScrollAnimating_ stays set on purpose: PointerUp then knows that the gallery was stopped
    // on its way, and a click on the nearest item scrolls to it instead of counting as a click on
    // the centre.
    animation_.reset();
    press_.position = HorizontalNormalizedPosition();
    press_.worldPlace = PointerInWorld();
    HoldContent();
    const int center = GetCenterItemIndex(press_.position, false);
    const vec2 size(itemsWidth, itemsHeight);
    for (int i = center - Half(); i <= center - Half() + shownItems_; ++i) {
        if (!infiniteLoop && (i < 0 || i >= Count())) continue;
        const Node& node = items[size_t(Wrapped(i))]->GetNode();
        // Items may overlap, so the one nearest to the middle wins. The index stays unwrapped so
        // that scrolling takes the short way: from item 4 of five, a click on the next one leads
        // on to 5, not back to 0.
        const bool isNearer = !press_.clicked || std::abs(i - center) < std::abs(*press_.clicked - center);
        if (isNearer && node.IsActive() && IsPointerOn(node, {-node.pivot * size, (1.f - node.pivot) * size}))
            press_.clicked = i;
    }
}

void GallerySelectionManager::HoldContent() {
    press_.content = galleryChild->position[Axis()];
    press_.place = PointerIn(*galleryChild->Parent()).value_or(vec2(0))[Axis()];
}

void GallerySelectionManager::PointerHeld() {
    if (!isScrollable || press_.on != Touch::Gallery) return;
    if (glm::distance(PointerInWorld(), press_.worldPlace) < moveThreshold) return;
    const auto pointer = PointerIn(*galleryChild->Parent());
    if (!pointer) return;
    float place = press_.content + (*pointer)[Axis()] - press_.place;
    const float step = Length() + spaceBetweenItems, end = step * float(Count());  // one item beyond either end
    // The last item is in the middle at -(Count() - 1) steps. With five items and a step of 320,
    // the content may go from -1600 to 320.
    if (!infiniteLoop) place = reverseOrder ? glm::clamp(place, -step, end) : glm::clamp(place, -end, step);
    galleryChild->position[Axis()] = place;
    OnGalleryPositionChange();
}

void GallerySelectionManager::PointerUp() {
    // Cleared before anything moves, since GetCenterFixedItemIndex confirms no index while a press
    // is on.
    const Press press = std::exchange(press_, {});
    if (press.on == Touch::None || press.on == Touch::Overlay) return;
    const float position = HorizontalNormalizedPosition();
    // A drag beyond either end doesn't count here. It falls through to the last branch, which
    // brings a gallery that isn't endless back even without snapItems.
    const bool hasMoved = position >= 0 && position <= 1 && position != press.position;
    if (press.on == Touch::Slider || hasMoved) {
        if (snapItems) SnapScrollIndex();
        return;
    }
    if (press.clicked && glm::distance(PointerInWorld(), press.worldPlace) < moveThreshold) {
        const int index = Wrapped(*press.clicked);
        if (isScrollAnimating_ || index != GetCurrentNearestItemIndex()) return OnItemsClicked(*press.clicked, false);
        if (onItemsClickedEvent) onItemsClickedEvent(index, true);
    } else if (!infiniteLoop || snapItems) {
        SnapScrollIndex();
    }
}

void GallerySelectionManager::OnItemsClicked(int index, bool isCenter) {
    if (!isCenter && navigateToClickedItems) AnimateScroll(index);
    if (onItemsClickedEvent) onItemsClickedEvent(index, isCenter);
}

// ---- movement

void GallerySelectionManager::ShowItem(int number, bool animate) {
    if (animate) {
        if (infiniteLoop || (number >= 0 && number < Count())) AnimateScroll(number);
        return;
    }
    // The jump is done here; snapping then has no way left to go, but its first step, taken at
    // once, draws the items. The gallery counts as moving until those frames have run out.
    SetPosition(scrollStep_ * float(number));
    UpdateGalleryStateOnIndicator();
    SnapScrollIndex();
}
void GallerySelectionManager::OnNavigationButtonsClick(int value) {
    if (value == 0 || items.empty()) return;
    // Counting from the target of a running animation lets quick presses add up: two steps forward
    // from item 0 lead to item 2.
    const int from = animation_ ? animation_->index : GetCenterItemIndex(HorizontalNormalizedPosition(), false);
    ShowItem(from + value, true);
}
void GallerySelectionManager::SnapScrollIndex() {
    AnimateScroll(GetCenterItemIndex(HorizontalNormalizedPosition(), true));
}

// Counted in frames. The first step is taken at once.
void GallerySelectionManager::AnimateScroll(int index) {
    const float way = scrollStep_ * float(index) - HorizontalNormalizedPosition();
    int frames = int(normalAnimateSpeed);
    // Half an item or less, as when snapping, takes half the time: 15 frames instead of 30. Longer
    // ways all take the full number, so a far target is reached at a higher speed.
    if (std::abs(way) <= scrollStep_ / 2) frames /= 2;
    animation_ = {index, frames, way / float(std::max(frames, 1))};
    isScrollAnimating_ = true;
    StepScroll();
}
void GallerySelectionManager::StepScroll() {
    // After the counted steps, one more sets the exact target, so rounding errors don't remain.
    // With 0 frames this happens at once. The animation is cleared before the update below so that
    // the index can be confirmed in it.
    const bool isLast = animation_->framesLeft-- <= 0;
    SetPosition(isLast ? scrollStep_ * float(animation_->index) : HorizontalNormalizedPosition() + animation_->step);
    if (isLast) {
        animation_.reset();
        isScrollAnimating_ = false;
    }
    OnGalleryPositionChange();
}

}  // namespace Durazi
