// Bars that players drag: a slider chooses a value, a scrollbar moves a ScrollArea.
#pragma once
#include "engine/ui/layout.h"
#include "engine/ui/pointer.h"

namespace engine {

class ScrollArea;

class Slider : public Component, public PressHandler, public DragHandler, public LayoutHandler {
public:
    void Fields(FieldList&) override;

    float value = 0, lowest = 0, highest = 1;
    float step = 0;         // only multiples of it above the lowest; 0: any value
    bool vertical = false;  // the lowest value is at the bottom, otherwise on the left
    bool interactable = true;
    Ref<Node> fill, handle;  // what grows with the value, and what stands at it

    void Set(float);         // and tells, when it is another value
    void SetQuietly(float);  // for whoever follows something with it
    Event<float> changed;
    Event<> dragBegan, dragEnded;

protected:
    void BeforeLayout() override;
    virtual float HandleLength() const { return 0; }  // a part of the bar

private:
    void OnPointerDown(const PointerEvent&) override;
    void OnPointerUp(const PointerEvent&) override {}
    void OnBeginDrag(const PointerEvent&) override;
    void OnDrag(const PointerEvent&) override;
    void OnEndDrag(const PointerEvent&) override;
    bool IsOpen() const;
    std::optional<float> PartAt(const PointerEvent&) const;
    float Part() const;
    void SetPart(float);

    float grip_ = 0;  // from the handle's middle to the pointer that holds it, in parts of the bar
    bool dragging_ = false;
};

class Scrollbar final : public Slider {
public:
    void Fields(FieldList&) override;
    void OnCreate() override;

    Ref<ScrollArea> area;  // none: code sets value and size
    float size = .2f;      // the part that is seen; when it is all, there is no handle

private:
    void BeforeLayout() override;
    float HandleLength() const override;
};

}  // namespace engine
