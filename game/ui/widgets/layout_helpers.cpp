#include "game/ui/widgets/layout_helpers.h"

#include <glm/trigonometric.hpp>

#include "engine/ui/canvas.h"
#include "engine/ui/image.h"

using namespace engine;
template struct engine::Registered<Durazi::BoundedHeightLayoutElement>;
template struct engine::Registered<Durazi::BoundedWidthLayoutElement>;
template struct engine::Registered<Durazi::ShrinkToFit>;
template struct engine::Registered<Durazi::LayoutElementPropagator>;
template struct engine::Registered<Durazi::CollapsibleLayoutGroup>;
template struct engine::Registered<Durazi::SlantedVerticalLayoutGroup>;
template struct engine::Registered<Durazi::ScrollRectContentSizeFixer>;
template struct engine::Registered<Durazi::AutoVerticalSoftMask>;
template struct engine::Registered<Durazi::RawImageUVRectAspectFitter>;
template struct engine::Registered<Durazi::RectTransformHeightCache>;

namespace Durazi {

// ---- sizes that follow a content

// As long as the content, or all children together, but not longer than it may be.
static Wish Bounded(Wish wish, Axis axis, const Node& node, const Ref<Node>& content, bool hiddenToo, float offset,
                    float most) {
    float length = content ? WishOf(*content, axis).preferred : 0;
    for (auto& child : node.Children())
        if (!content && (hiddenToo || child->IsActive())) length += WishOf(*child, axis).preferred;
    wish.preferred = std::min(length + offset, most);
    wish.min = std::min(wish.min, wish.preferred);
    return wish;
}

void BoundedHeightLayoutElement::Fields(FieldList& f) {
    LayoutElement::Fields(f);
    FIELDS(f, maxHeight, offset, Optional(content));
}
Wish BoundedHeightLayoutElement::Correct(Wish wish, Axis axis) const {
    wish = LayoutElement::Correct(wish, axis);
    return axis == Y ? Bounded(wish, Y, GetNode(), content, false, offset, maxHeight) : wish;
}
void BoundedWidthLayoutElement::Fields(FieldList& f) {
    LayoutElement::Fields(f);
    FIELDS(f, maxWidth, offset, Optional(content));
}
Wish BoundedWidthLayoutElement::Correct(Wish wish, Axis axis) const {
    wish = LayoutElement::Correct(wish, axis);
    return axis == X ? Bounded(wish, X, GetNode(), content, true, offset, maxWidth) : wish;
}

void ShrinkToFit::OnAreaChanged() {
    const vec2 fits = WatchedSize(GetNode()) / GetNode().Area().Size();
    const float scale = std::min({1.f, fits.x, fits.y});
    GetNode().scale = {scale, scale, 1};
}

void LayoutElementPropagator::Fields(FieldList& f) {
    FIELDS(f, delegateObject);
}

// ---- groups

void CollapsibleLayoutGroup::Fields(FieldList& f) {
    LayoutGroup::Fields(f);
    FIELDS(f, direction, expandRatio);
}
Wish CollapsibleLayoutGroup::MeasureWhole(Axis axis) {
    along_ = direction == Direction::Vertical ? Y : X;
    return LineGroup::Measure(axis);
}
Wish CollapsibleLayoutGroup::Measure(Axis axis) {
    const Wish whole = MeasureWhole(axis);
    const float ratio = GetRatioForDirection(axis == X ? Direction::Horizontal : Direction::Vertical);
    return {whole.min * ratio, whole.preferred * ratio, whole.flexible * ratio};
}
void CollapsibleLayoutGroup::Arrange(Axis axis) {
    const float whole = MeasureWhole(axis).preferred - Padding(axis);
    LineGroup::Arrange(axis, axis == along_ ? std::max(Room(axis), whole) : Room(axis));
}

void SlantedVerticalLayoutGroup::Fields(FieldList& f) {
    LayoutGroup::Fields(f);
    FIELDS(f, slantAngle);
}
void SlantedVerticalLayoutGroup::Arrange(Axis axis) {
    LineGroup::Arrange(axis);
    if (axis == X) return;  // the heights decide
    const float pivot = GetNode().pivot.y * GetNode().Area().Size().y, slope = std::tan(glm::radians(slantAngle));
    for (Node* item : Items()) {
        const float shift = (glm::mix(item->slot->min.y, item->slot->max.y, item->pivot.y) - pivot) * slope;
        item->slot->min.x += shift;
        item->slot->max.x += shift;
    }
}

// ---- beside a ScrollArea

namespace {

// On the content.
class ContentSizeSynchronizer final : public LayoutElement {
public:
    Ref<ScrollArea> host;
    bool supportVertical = false, supportHorizontal = false;
    Wish Correct(Wish wish, Axis axis) const override {
        const float window = host ? host->GetNode().Area().Size()[axis] : 0;
        if (axis == X ? supportHorizontal : supportVertical) wish.min = std::max(wish.min, window);
        return LayoutElement::Correct(wish, axis);
    }
};

vec2 BeyondWindow(const ScrollArea& area) {
    return area.content->Area().Size() - area.GetNode().Area().Size();
}

}  // namespace

void ScrollRectContentSizeFixer::Fields(FieldList& f) {
    FIELDS(f, supportVertical, supportHorizontal);
}
void ScrollRectContentSizeFixer::OnEnable() {
    if (contentSizeSynchronizer_) return contentSizeSynchronizer_->SetEnabled(true);
    auto& host = *GetNode().Get<ScrollArea>();
    auto& synchronizer = host.content->Add<ContentSizeSynchronizer>();
    synchronizer.host = host;
    synchronizer.supportVertical = supportVertical;
    synchronizer.supportHorizontal = supportHorizontal;
    contentSizeSynchronizer_ = synchronizer;
}
void ScrollRectContentSizeFixer::OnDisable() {
    if (contentSizeSynchronizer_) contentSizeSynchronizer_->SetEnabled(false);
}
vec2 ScrollRectContentSizeFixer::WatchedSize(const Node& node) const {
    return BeyondWindow(*node.Get<ScrollArea>());
}
void ScrollRectContentSizeFixer::OnAreaChanged() {
    auto& host = *GetNode().Get<ScrollArea>();
    const vec2 beyond = BeyondWindow(host);
    host.horizontal = supportHorizontal && beyond.x > 0;
    host.vertical = supportVertical && beyond.y > 0;
}

void AutoVerticalSoftMask::Fields(FieldList& f) {
    FIELDS(f, topOnly, bottomOnly, full);
}
void AutoVerticalSoftMask::OnCreate() {
    scrollRect_ = GetNode().Get<ScrollArea>();
    softMask_ = GetNode().Get<RectMask>();
    scrollRect_->moved.Add(*this, [this] { HandlePosition(scrollRect_->Position()); });
}
vec2 AutoVerticalSoftMask::WatchedSize(const Node&) const {
    return BeyondWindow(*scrollRect_);
}
void AutoVerticalSoftMask::OnAreaChanged() {
    enableScrolling_ = BeyondWindow(*scrollRect_).y > 0;
    scrollRect_->vertical = enableScrolling_;
    softMask_->SetEnabled(enableScrolling_);
    HandlePosition(scrollRect_->Position());
}
void AutoVerticalSoftMask::HandlePosition(vec2 position) {
    if (enableScrolling_) softMask_->softness = position.y < .001f ? topOnly : position.y > .999f ? bottomOnly : full;
}

// ---- pictures and rectangles

void RawImageUVRectAspectFitter::Fields(FieldList& f) {
    FIELDS(f, mode, aspectRatio, Optional(targetImage));
}
void RawImageUVRectAspectFitter::OnAreaChanged() {
    if (!targetImage) targetImage = GetNode().Get<RawImage>();
    UpdateRect(GetNode().Area().Size(), *targetImage);
}
void RawImageUVRectAspectFitter::UpdateRect(vec2 size, RawImage& rawImage) const {
    if (!IsActiveAndEnabled()) return;
    bool heightControlsWidth = size.x <= size.y * aspectRatio;  // of what fills the rectangle
    switch (mode) {
        case AspectMode::AspectFill:
            break;
        case AspectMode::AspectFit:
            heightControlsWidth = !heightControlsWidth;
            break;
        case AspectMode::HeightControlsWidth:
            heightControlsWidth = true;
            break;
        case AspectMode::WidthControlsHeight:
            heightControlsWidth = false;
            break;
        default:
            throw std::out_of_range("mode");
    }
    const vec2 shown =
        heightControlsWidth ? vec2(size.x / (size.y * aspectRatio), 1) : vec2(1, size.y / (size.x / aspectRatio));
    rawImage.uvRect = {.5f - shown / 2.f, .5f + shown / 2.f};
}

float RectTransformHeightCache::Height() {
    if (cachedHeight_ < 0) cachedHeight_ = GetNode().Area().Size().y;
    return cachedHeight_;
}

std::optional<VerticalSpan> VerticalSpan::Intersection(const VerticalSpan& other) const {
    const VerticalSpan common{std::max(MinY, other.MinY), std::min(MaxY, other.MaxY)};
    return common.MinY < common.MaxY ? std::optional(common) : std::nullopt;
}

}  // namespace Durazi

engine::Rect Halix::Util::RectTransformExtensions::GetRelativeRect(const Node& curr, const Node& root) {
    if (&curr == &root) return {vec2(0), root.Area().Size()};
    if (!curr.Parent()) throw std::invalid_argument("'" + curr.name + "' doesn't lie below '" + root.name + "'");
    const Rect around = GetRelativeRect(*curr.Parent(), root), area = curr.Area();
    const vec2 pivot = around.min - curr.Parent()->Area().min + vec2(curr.ToParent()[3]);
    return {pivot + area.min, pivot + area.max};
}
