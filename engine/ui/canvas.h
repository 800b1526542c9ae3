// The interface: canvases, what fades or cuts parts of them, and what lies where on them.
#pragma once
#include "engine/graphics/camera.h"
#include "engine/ui/canvas_batches.h"
#include "engine/ui/graphic.h"

namespace engine {

enum class CanvasMode {
    Screen,  // lies on the screen; the node's space is then in pixels from the bottom left corner
    Camera,  // fills what a camera sees, at a distance
    World    // stands where its node stands
};

// The graphics below its node lie in one plane, and later ones in the tree cover earlier ones. It places and sizes
// its node by itself. A canvas inside another is a part of that one.
class Canvas : public Drawable {
public:
    void Fields(FieldList&) override;
    static constexpr int callOrder = -1000;  // before whoever asks for places on it

    CanvasMode mode = CanvasMode::Screen;
    Ref<Camera> camera;            // for CanvasMode::Camera; without one it lies on the screen
    float planeDistance = 100;     // metres in front of it
    int sortingOrder = 0;          // smaller is drawn earlier
    bool overrideSorting = false;  // of a canvas inside another: is drawn in its own sortingOrder

    float ScaleFactor() const;  // pixels per canvas unit
    Canvas* ParentCanvas() const;
    Canvas& RootCanvas();
    const Camera* ShownBy() const;  // null: it lies on the screen

    void OnEnable() override;
    void OnUpdate() override { Fit(); }
    void Draw(DrawList&) override;

private:
    void Fit();

    CanvasBatches batches_;
};

// Pixels per canvas unit on a screen of this size. The reference canvas has 812 by 375 units.
float CanvasScale(vec2 screen);

// Fades everything below its node, or closes it to the pointer.
class CanvasGroup : public Component {
public:
    void Fields(FieldList&) override;
    float alpha = 1;
    bool interactable = true;    // otherwise buttons and the like below it are disabled
    bool blocksRaycasts = true;  // otherwise the pointer goes through
    bool ignoreParentGroups = false;
};

// Whether the groups around a node leave it open to the player.
bool IsOpenToPlayer(const Node&);

// Shows what lies below its node only inside its rectangle.
class RectMask : public Component {
public:
    void Fields(FieldList&) override;
    vec4 softness{0};  // width of the fade at the left, bottom, right and top side, inside the rectangle
    vec4 insets{0};    // how far inside the node's sides the rectangle lies; below 0: outside
};

// One graphic as its canvas shows it.
struct PlacedGraphic {
    Graphic* graphic;
    Canvas* canvas;  // in whose order it is drawn
    mat4 place;      // from its own space to that of the root canvas
    float alpha;     // of the groups around it, and so on
    bool interactable, blocksRaycasts;
    std::shared_ptr<const Mask> mask;  // in the space of the root canvas; null if there is none
};

// Everything active on a root canvas, in the order of the tree.
std::vector<PlacedGraphic> PlaceGraphics(Canvas& root);

// What the pointer reaches at a place on the screen (pixels from the bottom left corner), topmost first: rectangles of
// raycast targets, exactly where they are drawn, and only where no mask cuts them off.
std::vector<PlacedGraphic> GraphicsAt(World&, vec2 screenPlace);

// Where a place on the screen lies in a node's own space; none if its canvas is seen from the side.
std::optional<vec2> ScreenToNode(vec2 screenPlace, const Node&, const Camera* shownBy);

}  // namespace engine
