#include <gtest/gtest.h>

#include <thread>

#include "engine/base/log.h"
#include "engine/graphics/draw.h"
#include "engine/input/input.h"
#include "engine/program/content.h"
#include "engine/ui/button.h"
#include "engine/ui/canvas.h"
#include "engine/ui/text_field.h"
#include "game/devtools/diagnostics/debug_field_page.h"
#include "game/devtools/tools/auto_fit.h"
#include "game/devtools/tools/camera_runner.h"
#include "game/devtools/tools/dewarp_module_sysprop_scene.h"
#include "game/devtools/tools/dewarp_simulation.h"
#include "game/tracking/camera/test_camera.h"
#include "game/tracking/image_utils.h"
#include "game/tracking/text_files.h"
#include "game/ui/widgets/dropdown.h"

using namespace Lumora;
using engine::Key;

namespace {

struct Tools : testing::Test {
    engine::LogCapture log;
    engine::FrameLoop loop;
    engine::Library library{engine::AssetFolder()};
    engine::World world{loop};

    Tools() {
        engine::AddContent(library);
        engine::SetScreenSize({1280, 720});
        UseCameras({});
    }
    static void UseCameras(DeviceQuery::Sources sources) {
        DeviceQuery::UseSources([sources] { return sources; });
    }
    static std::shared_ptr<FisheyeCamera> UseFisheyeCamera() {
        auto camera = std::make_shared<FisheyeCamera>();
        camera->specifications = {{160, 120, 500}, {320, 180, 500}};  // quick
        UseCameras({camera});
        return camera;
    }
    template <class T>
    T& Open(const std::string& scene) {
        world.Load(library.Load<engine::Node>(scene)).Forget();
        loop.Run(.02);
        loop.Run(.02);
        return *world.Root().GetInTree<T>().at(0);
    }
    void Press(Key key) {
        engine::Inputs().Press(key);
        loop.Run(.02);
        engine::Inputs().Release(key);
        loop.Run(.02);
    }
    template <class F>
    bool Await(F isMet) {
        for (int i = 0; i < 5000 && !isMet(); ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
            loop.Run(.02);
        }
        return isMet();
    }
};

}  // namespace

// What the camera straightens by itself and what the shader makes of its raw picture lie on each other.
TEST_F(Tools, ShaderAndCameraAgree) {
    FisheyeCamera camera;
    const StopSignal stop;
    cv::Mat raw, straight;
    camera.Open({1440, 1080, 30});
    ASSERT_TRUE(camera.Read(raw, stop));

    world.Root().AddChild("canvas").Add<engine::Canvas>();
    engine::Node& node = world.Root().Child("canvas")->AddChild("preview");
    node.anchorMin = {0, 0}, node.anchorMax = {1, 1};
    node.Add<engine::RawImage>();
    auto& preview = node.Add<Dewarp::DewarpPreviewUI>();
    preview.width = 320, preview.height = 180;
    preview.radius = 2370, preview.offsetY = -100;
    preview.pitch = 12, preview.yaw = -25, preview.roll = 8, preview.fov = 100, preview.zoom = 1.2f;
    std::shared_ptr<engine::Texture> texture;
    OpenCVUtils::WriteTexture(texture, raw);
    preview.SetTexture(texture);
    loop.Run(0);
    const engine::Picture simulated = engine::TakePicture(world, 320, 180);

    for (auto [property, value] : {std::pair(DewarpProperty::Pitch, "12"),
                                   {DewarpProperty::Yaw, "-25"},
                                   {DewarpProperty::Roll, "8"},
                                   {DewarpProperty::Fov, "100"},
                                   {DewarpProperty::Zoom, "1.2"},
                                   {DewarpProperty::UseDewarp, "true"}})
        camera.SetSysprop(property, value);
    camera.Open({320, 180, 30});
    ASSERT_TRUE(camera.Read(straight, stop));
    double difference = 0;
    for (int y = 0; y < 180; ++y)
        for (int x = 0; x < 320; ++x) {
            const auto own = straight.at<cv::Vec4b>(179 - y, x);
            difference += std::abs(own[0] - simulated.At(x, y).r) + std::abs(own[2] - simulated.At(x, y).b);
        }
    EXPECT_LT(difference / (320 * 180 * 2), 2);  // a shift by half a pixel already makes more
}

TEST_F(Tools, ConfigurationReachesFilesAndCamera) {
    using enum DewarpModuleSysprop::ConfigLevel;
    const auto camera = UseFisheyeCamera();
    DewarpModuleSysprop& module = DewarpModuleSysprop::Instance();
    const auto property = [&](DewarpProperty key) { return camera->GetSysprop(key, "unset"); };
    EXPECT_EQ(property(DewarpProperty::OffsetY), "-100");
    EXPECT_EQ(property(DewarpProperty::Regen), "1");

    module.config[DewarpProperty::DewarpMode] = "mesh";
    module.config[DewarpProperty::MeshPath] = "wide.mesh";
    module.config[DewarpProperty::Pitch] = "7";
    module.ApplyIfCapable();
    EXPECT_EQ(property(DewarpProperty::Regen), "0");
    EXPECT_EQ(property(DewarpProperty::MeshPath), "wide.mesh");
    EXPECT_EQ(property(DewarpProperty::Pitch), "0");  // a mesh needs no angles

    module.SaveConfig(User);
    module.ResetDefaultConfig();
    module.LoadConfig(Game);  // there is none
    EXPECT_EQ(module.config[DewarpProperty::Pitch], "0");
    module.LoadConfig(User);
    EXPECT_EQ(module.config[DewarpProperty::Pitch], "7");
    EXPECT_EQ(module.config[DewarpProperty::DewarpMode], "mesh");

    SaveLoadUtils::Save(R"({"list": [{"Key": "vendor.dewarp.proj.yaw", "Value": "3"}, {"Key": "x", "Value": "4"}]})",
                        "DewarpModuleSysprop", "user_dewarp_config");
    module.LoadConfig(User);
    EXPECT_EQ(module.config[DewarpProperty::Yaw], "3");
    EXPECT_EQ(module.config[DewarpProperty::UNKOWN], "4");
    SaveLoadUtils::Save("damaged", "DewarpModuleSysprop", "user_dewarp_config");
    module.LoadConfig(User);
    EXPECT_EQ(module.config[DewarpProperty::Yaw], "3");
    module.ClearConfig(User);
    EXPECT_FALSE(SaveLoadUtils::Load("DewarpModuleSysprop", "user_dewarp_config"));
}

TEST_F(Tools, KeysMoveTheSimulationAndEnterTheCamera) {
    const auto camera = UseFisheyeCamera();
    auto& scene = Open<DewarpModuleSyspropSceneController>("tools/dewarp");
    Dewarp::DewarpPreviewUI& preview = *scene.dewarpPreviewUI;
    ASSERT_TRUE(Await([&] { return preview.radius == 2370; }));  // it has its raw picture
    Press(Key::Up);
    EXPECT_EQ(preview.pitch, 1);
    EXPECT_EQ(camera->GetSysprop(DewarpProperty::Pitch, ""), "0");
    Press(Key::Enter);
    EXPECT_EQ(camera->GetSysprop(DewarpProperty::Pitch, ""), "1");

    // What is typed counts as well; letters and arrows are for the text then.
    Press(Key::Tab);
    Press(Key::Tab);
    engine::Inputs().Type("0");
    Press(Key::D);
    EXPECT_EQ(preview.pitch, 10);
    EXPECT_EQ(preview.fov, 140);
    Press(Key::Enter);
    EXPECT_EQ(camera->GetSysprop(DewarpProperty::Pitch, ""), "10");
    scene.resetButton->clicked.Raise();
    EXPECT_EQ(camera->GetSysprop(DewarpProperty::Pitch, ""), "0");
}

TEST_F(Tools, TheSmallestViewShowsAllAnchors) {
    auto& scene = Open<DewarpSimulationController>("tools/dewarp_simulation");
    const auto click = [&](engine::vec2 framePoint) {
        const auto corners = scene.controlRect->WorldCorners();
        engine::Inputs().MovePointer(
            glm::mix(engine::vec2(corners[0]), engine::vec2(corners[2]), framePoint / engine::vec2(1280, 720)));
        Press(Key::PointerLeft);
    };
    for (float x : {240.f, 720.f, 900.f}) click({x, 360});
    Press(Key::Digit0);
    const Dewarp::SimulationWindow& result = *scene.resultSimulationWindow;
    EXPECT_EQ(result.yaw, -2);
    EXPECT_NEAR(result.pitch, 0, .01);
    EXPECT_NEAR(result.fov, 84.9, .1);
    click({640, 360});  // begins anew
    loop.Run(.02);
    EXPECT_EQ(scene.anchorGroup->Children().size(), 1u);
}

TEST_F(Tools, CamerasTakeTurns) {
    auto back = std::make_shared<TestCamera>("Back"), left = std::make_shared<TestCamera>("Left"),
         right = std::make_shared<TestCamera>("Right");
    back->isFrontFacing = false;
    right->canDewarp = true;
    UseCameras({back, left, right});
    auto& runner = Open<CameraRunner>("tools/camera");
    const auto isOpen = [&](const char* name) {
        return Await([&] { return runner.GetCamera() && runner.GetCamera()->Device().deviceName == name; });
    };
    EXPECT_TRUE(isOpen("Right"));
    EXPECT_EQ(runner.cameraDeviceDropdown->value, 0);
    EXPECT_EQ(runner.specificationDropdown->options.at(1), "w:640 h:480 fps:60");

    // However far a long frame led, the camera comes back from there.
    runner.pitchButton->clicked.Raise();
    IDewarpModule& module = *runner.DewarpModule();
    module.SetDewarpParam(DewarpProperty::Pitch, 27);
    for (int i = 0; i < 30; ++i) loop.Run(.1);
    EXPECT_LT(module.GetDewarpParam(DewarpProperty::Pitch), 15);

    runner.cycleButton->clicked.Raise();
    EXPECT_TRUE(isOpen("Back"));
    runner.specificationDropdown->SetValue(1);
    runner.confirmButton->clicked.Raise();
    EXPECT_TRUE(Await([&] { return runner.display->texture && runner.display->texture->width == 640; }));
}

TEST_F(Tools, PicturesFitTheirParent) {
    engine::Node& parent = world.Root().AddChild("parent");
    parent.size = {200, 100};
    engine::Node& picture = parent.AddChild("picture");
    auto& fit = picture.Add<AutoFit>();
    const auto fitted = [&](AutoFit::FitMode mode, float turn) {
        fit.fitMode = mode;
        picture.rotation.z = turn;
        picture.size = {1280, 640 * 2};
        loop.Run(.02);
        return picture.size.x;
    };
    EXPECT_NEAR(fitted(AutoFit::FitMode::Expand, 0), 200, .01);
    EXPECT_NEAR(fitted(AutoFit::FitMode::Shrink, 0), 100, .01);
    EXPECT_NEAR(fitted(AutoFit::FitMode::FitWidth, 90), 200, .01);
    EXPECT_NEAR(fitted(AutoFit::FitMode::Shrink, 45), 100 / std::sqrt(2), .01);  // its corners must fit too
}
