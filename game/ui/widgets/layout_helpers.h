// Layout elements and groups for special cases, and what else pages need to fit things into each other.
#pragma once
#include "engine/ui/scroll_area.h"

namespace engine {
class RawImage;
class RectMask;
}  // namespace engine

namespace Durazi {

// ---- sizes that follow a content

// As high as its content, or its children together, but not higher than it may be.
class BoundedHeightLayoutElement final : public engine::LayoutElement {
public:
    float maxHeight = 0, offset = 0;  // the offset is added to the content's height
    engine::Ref<engine::Node> content;
    void Fields(engine::FieldList&) override;
    engine::Wish Correct(engine::Wish, engine::Axis) const override;
};
class BoundedWidthLayoutElement final : public engine::LayoutElement {  // hidden children count too
public:
    float maxWidth = 0, offset = 0;
    engine::Ref<engine::Node> content;
    void Fields(engine::FieldList&) override;
    engine::Wish Correct(engine::Wish, engine::Axis) const override;
};

// Gets smaller with the room around it, so that a page of fixed size fits every screen.
class ShrinkToFit final : public engine::Component, public engine::LayoutHandler {
    void OnAreaChanged() override;
    engine::vec2 WatchedSize(const engine::Node& node) const override { return node.Parent()->Area().Size(); }
};

// Wishes what another node wishes.
class LayoutElementPropagator final : public engine::Component, public engine::Measured {
public:
    engine::Ref<engine::Node> delegateObject;
    void Fields(engine::FieldList&) override;
    engine::Wish Measure(engine::Axis axis) override { return engine::WishOf(*delegateObject, axis); }
};

// ---- groups

// Opens and closes: it lays its children out at full size, and asks for only a part of the room.
class CollapsibleLayoutGroup final : public engine::LineGroup {
public:
    enum class Direction { Horizontal, Vertical };
    CollapsibleLayoutGroup() : LineGroup(engine::X) {}
    Direction direction = Direction::Horizontal;
    float expandRatio = 1;  // 0: closed
    float GetRatioForDirection(Direction dir) const { return dir == direction ? expandRatio : 1; }

    void Fields(engine::FieldList&) override;
    engine::Wish Measure(engine::Axis) override;
    void Arrange(engine::Axis) override;

private:
    engine::Wish MeasureWhole(engine::Axis);
};

// A column that leans to the right.
class SlantedVerticalLayoutGroup final : public engine::LineGroup {
public:
    SlantedVerticalLayoutGroup() : LineGroup(engine::Y) {}
    float slantAngle = 10;  // degrees
    void Fields(engine::FieldList&) override;
    void Arrange(engine::Axis) override;
};

// ---- beside a ScrollArea

// Keeps the content at least as large as the window, and lets it scroll only where it is larger.
class ScrollRectContentSizeFixer final : public engine::Component, public engine::LayoutHandler {
public:
    bool supportVertical = false, supportHorizontal = false;
    void Fields(engine::FieldList&) override;
    void OnEnable() override;
    void OnDisable() override;

private:
    void OnAreaChanged() override;
    engine::vec2 WatchedSize(const engine::Node&) const override;
    engine::Ref<engine::Component> contentSizeSynchronizer_;
};

// Fades the ends beyond which more is to see.
class AutoVerticalSoftMask final : public engine::Component, public engine::LayoutHandler {
public:
    engine::vec4 topOnly{0, 0, 0, 16}, bottomOnly{0, 16, 0, 0}, full{0, 16, 0, 16};  // values of RectMask::softness
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

private:
    void OnAreaChanged() override;
    engine::vec2 WatchedSize(const engine::Node&) const override;
    void HandlePosition(engine::vec2 position);

    engine::Ref<engine::ScrollArea> scrollRect_;
    engine::Ref<engine::RectMask> softMask_;
    bool enableScrolling_ = false;
};

// ---- pictures and rectangles

// Shows the middle of a texture so that nothing is distorted.
class RawImageUVRectAspectFitter final : public engine::Component, public engine::LayoutHandler {
public:
    enum class AspectMode { AspectFill, AspectFit, HeightControlsWidth, WidthControlsHeight };
    AspectMode mode = AspectMode::AspectFill;
    float aspectRatio = 1;                      // of the texture: width over height
    engine::Ref<engine::RawImage> targetImage;  // none: the one on its own node
    void Fields(engine::FieldList&) override;
    void UpdateRect(engine::vec2 size, engine::RawImage& rawImage) const;

private:
    void OnAreaChanged() override;
};

// The height of its node, for whoever asks often.
class RectTransformHeightCache final : public engine::Component, public engine::LayoutHandler {
public:
    float Height();

private:
    void OnAreaChanged() override { cachedHeight_ = -1; }
    float cachedHeight_ = -1;
};

struct VerticalSpan {
    float MinY = 0, MaxY = 0;
    float Height() const { return MaxY - MinY; }
    VerticalSpan Shift(float delta) const { return {MinY + delta, MaxY + delta}; }
    std::optional<VerticalSpan> Intersection(const VerticalSpan& other) const;  // none when they only touch
    bool IsLargerThan(const std::optional<VerticalSpan>& other) const { return !other || Height() > other->Height(); }
};

}  // namespace Durazi

namespace Halix::Util::RectTransformExtensions {

// The rectangle of a node seen from the lower left corner of one above it, as if nothing between them were turned or
// scaled. Throws when it lies elsewhere.
engine::Rect GetRelativeRect(const engine::Node& curr, const engine::Node& root);

}  // namespace Halix::Util::RectTransformExtensions
