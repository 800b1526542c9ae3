// What the pointer does to the interface. Components that want to hear of it derive from the handlers below.
// An event goes to the topmost graphic under the pointer: to the nearest node, from there upwards, with a handler.
#pragma once
#include "engine/objects/scene.h"

namespace engine {

class Camera;
class Canvas;

struct PointerEvent {
    vec2 position{0}, pressPosition{0};  // pixels from the bottom left corner of the screen, see ScreenToNode
    vec2 moved{0};                       // in this frame
    vec2 scroll{0};                      // notches of the wheel
    bool dragging = false;               // this press has become a drag
    const Camera* camera = nullptr;      // that shows the canvas; null: it lies on the screen
};

class PressHandler {
public:
    virtual void OnPointerDown(const PointerEvent&) = 0;
    virtual void OnPointerUp(const PointerEvent&) = 0;  // wherever the pointer is then; also when somebody else drags
};
class ClickHandler {  // pressed and released over the same handler
public:
    virtual void OnPointerClick(const PointerEvent&) = 0;
};
class DragHandler {
public:
    virtual void OnInitializePotentialDrag(const PointerEvent&) {}  // pressed, but not moved yet
    virtual void OnBeginDrag(const PointerEvent&) = 0;
    virtual void OnDrag(const PointerEvent&) = 0;
    virtual void OnEndDrag(const PointerEvent&) = 0;
};
class ScrollHandler {
public:
    virtual void OnScroll(const PointerEvent&) = 0;
};
class HoverHandler {  // every node from the topmost graphic upwards hears of it
public:
    virtual void OnPointerEnter(const PointerEvent&) = 0;
    virtual void OnPointerExit(const PointerEvent&) = 0;
};
class SelectHandler {  // a press selects the nearest one, or nothing
public:
    virtual void OnSelect() = 0;
    virtual void OnDeselect() = 0;
};

// The object of the interface to which typed text belongs; null if there is none.
Node* SelectedNode();
void SelectNode(Node*);

// Turns input into events. The first canvas puts one on the world's root.
class PointerEvents final : public Component {
public:
    static constexpr int callOrder = -900;  // after the canvases have found their places, before everybody else
    void OnUpdate() override;

private:
    void Hover(Node* top);
    void Press(Node* top);
    void Drag();
    void Release(Node* top);
    bool IsSecondClick(const Ref<Canvas>& page) const;

    PointerEvent event_;
    std::vector<Ref<Node>> hovered_;
    Ref<Node> pressed_, clicked_, dragged_;  // who hears of the rest of this press
    Ref<Node> lastClicked_;
    double lastClick_ = -1;  // when that was, in unscaled seconds
    Ref<Canvas> lastPage_;   // on which the last press was
};

}  // namespace engine
