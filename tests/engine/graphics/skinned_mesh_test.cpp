#include "engine/graphics/skinned_mesh.h"

#include <gtest/gtest.h>

#include <fstream>

#include "engine/base/log.h"

using namespace engine;

namespace {

// Two corners on one bone each, and one between them.
Skin Stick() {
    Skin skin;
    skin.bones = {{"lower", {0, 0, 0}}, {"upper", {0, 1, 0}}};
    skin.corners = {{{0, 0, 0}, {1, 0, 0}, {}, {}, {0, 0, 0, 0}, {255, 0, 0, 0}},
                    {{0, 1, 0}, {1, 0, 0}, {}, {}, {0, 1, 0, 0}, {128, 127, 0, 0}},
                    {{0, 2, 0}, {1, 0, 0}, {}, {}, {1, 0, 0, 0}, {255, 0, 0, 0}}};
    skin.indices = {0, 1, 2};
    return skin;
}

}  // namespace

TEST(SkinnedMesh, FollowsItsBones) {
    FrameLoop frames;
    World world(frames);
    Node& person = world.Root().AddChild("person");
    Node &lower = person.AddChild("lower"), &upper = lower.AddChild("upper");
    upper.position = {0, 1, 0};
    auto& cloth = person.AddChild("cloth").Add<SkinnedMeshRenderer>();
    cloth.mesh = std::make_shared<SkinnedMesh>(Stick());
    person.position = {10, 0, 0};
    upper.rotation = {0, 0, 90};  // to the left
    DrawList list;
    cloth.Draw(list);
    ASSERT_EQ(list.items.size(), 1u);
    const auto& corners = list.items[0].mesh->vertices;
    const vec3 wanted[] = {{10, 0, 0}, {10, 1, 0}, {9, 1, 0}};
    for (int i = 0; i < 3; ++i) EXPECT_LT(glm::distance(corners[i].position, wanted[i]), 0.01) << i;
    EXPECT_LT(glm::distance(vec3(corners[2].uv1), vec3(0, 1, 0)), 0.01);
}

TEST(SkinnedMesh, IsReadAsItWasWrittenOrNotAtAll) {
    const std::filesystem::path file = std::filesystem::path(testing::TempDir()) / "stick.skin";
    SaveSkin(Stick(), file);
    const Skin read = LoadSkin(file);
    EXPECT_EQ(read.bones[1].name, "upper");
    EXPECT_EQ(read.corners[2].place, vec3(0, 2, 0));
    EXPECT_EQ(read.indices, Stick().indices);

    Skin wrong = Stick();
    wrong.indices = {0, 1, 3};
    SaveSkin(wrong, file);
    EXPECT_THROW(LoadSkin(file), std::runtime_error);
    std::filesystem::resize_file(file, 40);
    EXPECT_THROW(LoadSkin(file), std::runtime_error);
    std::ofstream(file) << "something else";
    EXPECT_THROW(LoadSkin(file), std::runtime_error);
    std::filesystem::remove(file);
}
