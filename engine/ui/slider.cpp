#include "engine/ui/slider.h"

#include "engine/ui/canvas.h"
#include "engine/ui/scroll_area.h"

template struct engine::Registered<engine::Slider>;
template struct engine::Registered<engine::Scrollbar>;

namespace engine {

void Slider::Fields(FieldList& f) {
    FIELDS(f, value, lowest, highest, step, vertical, interactable, Optional(fill), Optional(handle));
}

void Slider::SetQuietly(float wanted) {
    if (step > 0) wanted = lowest + std::round((wanted - lowest) / step) * step;
    value = glm::clamp(wanted, lowest, std::max(lowest, highest));
}
void Slider::Set(float wanted) {
    const float before = value;
    SetQuietly(wanted);
    if (value != before) changed.Raise(value);
}
float Slider::Part() const {
    return highest > lowest ? glm::clamp((value - lowest) / (highest - lowest), 0.f, 1.f) : 0;
}
void Slider::SetPart(float part) {
    Set(glm::mix(lowest, highest, glm::clamp(part, 0.f, 1.f)));
}

void Slider::BeforeLayout() {
    const Axis axis = vertical ? Y : X;
    const float length = std::min(HandleLength(), 1.f), begin = Part() * (1 - length);
    if (fill) fill->anchorMax[axis] = Part();
    if (!handle) return;
    handle->anchorMin[axis] = begin;
    handle->anchorMax[axis] = begin + length;
}

// ---- the pointer

bool Slider::IsOpen() const {
    return interactable && IsOpenToPlayer(GetNode());
}
std::optional<float> Slider::PartAt(const PointerEvent& event) const {
    const auto place = ScreenToNode(event.position, GetNode(), event.camera);
    if (!place) return std::nullopt;
    const Axis axis = vertical ? Y : X;
    const Rect area = GetNode().Area();
    return ((*place)[axis] - area.min[axis]) / std::max(area.Size()[axis], 1e-3f);
}

// Pressed beside its handle it jumps there.
void Slider::OnPointerDown(const PointerEvent& event) {
    const auto part = PartAt(event);
    if (!part || !IsOpen()) return;
    const float length = HandleLength(), middle = Part() * (1 - length) + length / 2;
    grip_ = std::abs(*part - middle) <= length / 2 ? *part - middle : 0;
    if (grip_ == 0) SetPart((*part - length / 2) / std::max(1 - length, 1e-3f));
}
void Slider::OnBeginDrag(const PointerEvent&) {
    if (!IsOpen()) return;
    dragging_ = true;
    dragBegan.Raise();
}
void Slider::OnDrag(const PointerEvent& event) {
    const auto part = PartAt(event);
    const float length = HandleLength();
    if (part && dragging_) SetPart((*part - grip_ - length / 2) / std::max(1 - length, 1e-3f));
}
void Slider::OnEndDrag(const PointerEvent&) {
    if (std::exchange(dragging_, false)) dragEnded.Raise();
}

// ---- scrollbars

void Scrollbar::Fields(FieldList& f) {
    Slider::Fields(f);
    FIELDS(f, Optional(area), size);
}
void Scrollbar::OnCreate() {
    changed.Add(*this, [this](float part) {
        if (!area) return;
        vec2 position = area->Position();
        position[vertical ? Y : X] = part;
        area->SetPosition(position);
    });
}
float Scrollbar::HandleLength() const {
    constexpr float shortest = 24;  // units: a long list still leaves something to hold
    return std::max(size, shortest / std::max(GetNode().Area().Size()[vertical ? Y : X], shortest));
}
void Scrollbar::BeforeLayout() {
    const Axis axis = vertical ? Y : X;
    if (area && area->content) {
        const float all = area->content->Area().Size()[axis];
        size = all > 0 ? std::min(area->GetNode().Area().Size()[axis] / all, 1.f) : 1;
        SetQuietly(area->Position()[axis]);
    }
    if (handle) handle->SetActive(size < 1);
    Slider::BeforeLayout();
}

}  // namespace engine
