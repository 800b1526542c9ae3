#include "engine/graphics/skinned_mesh.h"

#include <glm/geometric.hpp>
#include <glm/gtc/matrix_transform.hpp>

#include "engine/base/log.h"
#include "engine/objects/library.h"

template struct engine::Registered<engine::SkinnedMeshRenderer>;

namespace engine {

static std::shared_ptr<Object> LoadSkinnedMesh(const std::filesystem::path& file) {
    return std::make_shared<SkinnedMesh>(LoadSkin(file));
}
static const FileLoader skins(".skin", {LoadSkinnedMesh});

void SkinnedMeshRenderer::Fields(FieldList& f) {
    Renderer::Fields(f);
    FIELDS(f, mesh, Optional(skeleton));
}

static Node* FindBelow(const Node& node, std::string_view name) {
    for (auto& child : node.Children()) {
        if (child->name == name) return child.get();
        if (Node* found = FindBelow(*child, name)) return found;
    }
    return nullptr;
}

void SkinnedMeshRenderer::Attach() {
    attached_ = mesh;
    bones_.clear();
    moved_.Clear();
    Node& root = skeleton ? *skeleton : *GetNode().Parent();
    for (auto& bone : mesh->skin.bones) {
        Node* node = FindBelow(root, bone.name);
        if (!node) LogError("{0}: {1} has no bone {2}", Describe(), root.Describe(), bone.name);
        bones_.push_back(node ? node : &root);
    }
    if (bones_.empty()) bones_.push_back(GetNode());
    for (auto& corner : mesh->skin.corners)
        moved_.vertices.push_back({{}, corner.color, vec4(corner.uv, 0, 0), {}, {}});
    moved_.indices = mesh->skin.indices;
}

void SkinnedMeshRenderer::Draw(DrawList& list) {
    static const Material lit("Lit", Material::opaque);
    if (!mesh) return;
    if (attached_ != mesh) Attach();

    // Four numbers at a time: a person has so many corners that this decides about the cost of a frame.
    using Lane = float __attribute__((vector_size(16)));
    struct Place {
        Lane columns[4];
    };
    std::array<Place, 256> places;  // from where a bone is at rest to where it is now
    const auto& skin = mesh->skin;
    float size = 1;
    for (size_t i = 0; i < bones_.size(); ++i) {
        mat4 now = bones_[i]->ToWorld();
        size = glm::length(vec3(now[0]));
        if (!skin.bones.empty()) now = glm::translate(now, -skin.bones[i].start);
        for (int column = 0; column < 4; ++column)
            places[i].columns[column] = Lane{now[column].x, now[column].y, now[column].z, 0};
    }
    const Lane normalSize = Lane{1, 1, 1, 1} / std::max(size, 1e-6f);
    for (size_t i = 0; i < skin.corners.size(); ++i) {
        const Skin::Corner& corner = skin.corners[i];
        Place place = places[corner.bones[0]];
        if (corner.weights[0] < 255) {
            for (Lane& column : place.columns) column *= float(corner.weights[0]) / 255;
            for (size_t k = 1; k < 4 && corner.weights[k]; ++k)
                for (int column = 0; column < 4; ++column)
                    place.columns[column] += places[corner.bones[k]].columns[column] * (float(corner.weights[k]) / 255);
        }
        const auto& [x, y, z, start] = place.columns;
        const vec3 &p = corner.place, &n = corner.normal;
        const Lane at = x * p.x + y * p.y + z * p.z + start, normal = (x * n.x + y * n.y + z * n.z) * normalSize;
        moved_.vertices[i].position = {at[0], at[1], at[2]};
        moved_.vertices[i].uv1 = {normal[0], normal[1], normal[2], 0};
    }
    const mat4 inWorld(1);
    AddItem(list, moved_, lit, nullptr, &inWorld);
}

}  // namespace engine
