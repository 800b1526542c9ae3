// Shows a surface that hangs on nodes: people, and what they wear.
#pragma once
#include "engine/graphics/renderer.h"
#include "engine/graphics/skin.h"

namespace engine {

class SkinnedMesh final : public Object {  // a file *.skin
public:
    explicit SkinnedMesh(Skin skin) : skin(std::move(skin)) {}
    const Skin skin;
};

// Its corners follow the nodes that are called like the bones, wherever in the skeleton's tree those stand.
class SkinnedMeshRenderer final : public Renderer {
public:
    Asset<SkinnedMesh> mesh;
    Ref<Node> skeleton;  // none: its node's parent

    void Fields(FieldList&) override;
    void Draw(DrawList&) override;

private:
    void Attach();

    Asset<SkinnedMesh> attached_;
    std::vector<Ref<Node>> bones_;
    Mesh moved_;  // in the world
};

}  // namespace engine
