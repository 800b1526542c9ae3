#include "engine/graphics/draw.h"

#include <glm/gtc/matrix_transform.hpp>

#include "engine/async/service.h"

namespace engine {

// Canvases that lie on the screen are measured in its pixels and drawn after all cameras.
static View ScreenView(vec2 size) {
    View v;
    v.projection = glm::orthoLH_NO(0.f, size.x, 0.f, size.y, -1e4f, 1e4f);
    v.layers = screenLayer;
    v.order = std::numeric_limits<int>::max();
    v.clear = Clear::Depth;
    return v;
}

void ListWorld(World& world, vec2 screen, DrawList& list) {
    SetScreenSize(screen);
    list.views.clear();
    list.items.clear();
    list.air = {};
    for (Drawable* drawable : world.Root().GetInTree<Drawable>()) {
        if (drawable->IsActiveAndEnabled()) drawable->Guard(Component::Call::Draw, [&] { drawable->Draw(list); });
    }
    const bool anyCamera = std::any_of(list.views.begin(), list.views.end(), [](auto& v) { return !v.target; });
    list.views.push_back(ScreenView(screen));
    if (!anyCamera) list.views.back().clear = Clear::ColorAndDepth;
}

static Frame& ComposeWorld(World& world, int width, int height) {
    static DrawList list;  // kept, so that their memory is used again
    static Frame frame;
    ListWorld(world, vec2(width, height), list);
    Compose(list.views, list.items, frame);
    frame.air = list.air;
    return frame;
}

struct Captures {
    std::vector<TaskSource<Picture>> wanted;
    void Take() {
        if (wanted.empty()) return;
        const Picture picture = GraphicsDevice().ReadScreen();
        for (auto& source : std::exchange(wanted, {})) source.Set(picture);
    }
};
Task<Picture> CaptureScreen() {
    return Service<Captures>().wanted.emplace_back().GetTask();
}

void DrawWorld(World& world, int width, int height) {
    GraphicsDevice().DrawToWindow(ComposeWorld(world, width, height), width, height);
    Service<Captures>().Take();
}
void DrawInMemory(World& world, int width, int height) {
    GraphicsDevice().DrawInMemory(ComposeWorld(world, width, height), width, height);
    Service<Captures>().Take();
}
Picture TakePicture(World& world, int width, int height) {
    return GraphicsDevice().DrawToPicture(ComposeWorld(world, width, height), width, height);
}

}  // namespace engine
