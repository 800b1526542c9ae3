/*
 * Drives the key-triggered developer tools through a small world and simulated key presses. The
 * fixture builds a node with a detection manager that does not start by itself, and each test
 * hangs its own views and triggers on it. Press feeds the keys in and runs the frame loop, so the
 * tools react as they would in play. The tests then read the result from the manager, the scene or
 * the texture that was drawn.
 */
#include "game/tracking/developer_views.h"

#include <gtest/gtest.h>

#include "engine/base/log.h"
#include "engine/graphics/texture.h"
#include "engine/program/content.h"
#include "engine/ui/canvas.h"
#include "game/tracking/camera/video_frame_provider.h"
#include "game/tracking/detection_manager.h"
#include "game/tracking/framing/frame_viewport_adjuster.h"

using namespace Lumora;
using engine::Key;

namespace {

// Paints only the top row red, so a single pixel tells whether a detector got to draw and the rows
// below still show the background.
struct RedDetector : CvDetector {
    void ExecuteDetectionIfNeeded(const ProcessFrame&, bool, double) override {}
    void DrawOnFrame(cv::Mat& frame, bool) override { frame.row(0).setTo(cv::Scalar(255, 0, 0, 255)); }
};

// The world is built on the loop and owns the node and the manager, which are held here only as
// references. Members are destroyed in reverse order, so the loop has to stay declared before the
// world.
struct DeveloperViews : testing::Test {
    engine::LogCapture log;
    engine::FrameLoop loop;
    engine::Library library{engine::AssetFolder()};
    engine::World world{loop};
    engine::Node& node = world.Root().AddChild("tracking");
    CvDetectionManager& manager = node.Add<CvDetectionManager>();

    DeveloperViews() {
        GlobalOptions::Shared().enableInternalFeatures = true;
        engine::AddContent(library);
        engine::SetScreenSize({160, 90});
        manager.autoStart = false;
        manager.frameProviderType = CvDetectionManager::FrameProviderType::VideoClip;
        manager.videoFrameProvider = node.Add<VideoFrameProvider>();
        manager.videoFrameProvider->autoStart = false;
    }
    // The options are shared by the whole process, so whatever a test switched on would otherwise
    // leak into the next one.
    ~DeveloperViews() override { GlobalOptions::Shared().ResetToDefaults(); }

    // Each key goes down and up before a frame runs, so a press has to be noticed even though the
    // key is no longer held. The loop then runs in steps of 0.05 until the wait has passed: one
    // frame by default, at least ten for 0.5.
    void Press(std::initializer_list<Key> keys, double wait = 0.05) {
        for (Key key : keys) {
            engine::Inputs().Press(key);
            engine::Inputs().Release(key);
            for (double passed = 0; passed < wait; passed += 0.05) loop.Run(0.05);
        }
    }
    static std::vector<InputKeySequence> On(Key key) {
        InputKeySequence sequence;
        sequence.keySequence = {key};
        return {sequence};
    }
};

}  // namespace

TEST_F(DeveloperViews, KeysMustFollowEachOther) {
    InputKeySequence sequence;
    sequence.keySequence = {Key::A, Key::B, Key::Enter};
    // Asks the sequence once after each key, however many frames the wait took, and counts how
    // often it reports completion.
    auto completes = [&](std::initializer_list<Key> keys, double wait = 0.05) {
        int count = 0;
        for (Key key : keys) {
            Press({key}, wait);
            count += sequence.OnUpdateDetectSequence();
        }
        return count;
    };
    // A joystick key in between is overlooked, while the ordinary key C in the next case breaks
    // the sequence.
    EXPECT_EQ(completes({Key::A, Key::B, Key::Joystick, Key::Enter}), 1);
    EXPECT_EQ(completes({Key::A, Key::B, Key::C, Key::Enter}), 0);
    EXPECT_EQ(completes({Key::A, Key::B, Key::Enter}, 0.6), 0);  // too slow
    sequence.modifierKey = Key::LeftControl;
    EXPECT_EQ(completes({Key::A, Key::B, Key::Enter}), 0);
    // Stays down for the rest of the test, since Press releases only the keys it is given.
    engine::Inputs().Press(Key::LeftControl);
    EXPECT_EQ(completes({Key::A, Key::B, Key::Enter}), 1);
}

TEST_F(DeveloperViews, TheDialogPansAndZoomsThePicture) {
    manager.viewportAdjusterTemplate = library.Load<FrameViewportAdjuster>("tracking/frame_viewport_adjuster");
    manager.viewportAdjusterTriggers = On(Key::F6);
    auto value = [&] { return manager.GetFrameProvider()->persistedViewportAdjustment->GetValue(); };
    auto dialogs = [&] { return world.Root().GetInTree<FrameViewportAdjuster>().size(); };
    // The second press must not open another dialog on top of the first.
    Press({Key::F6, Key::F6}, 0.5);
    EXPECT_EQ(dialogs(), 1u);
    Press({Key::Left, Key::Up, Key::Up, Key::Up, Key::Up, Key::Enter, Key::Right, Key::Right, Key::Right, Key::Right,
           Key::Enter, Key::Down, Key::Up},
          0.5);
    const engine::vec3 expected(0.15, -0.0125, 2);
    EXPECT_LT(glm::length(value() - expected), 1e-5);
    // A fresh object that reloads can only get the value from storage. The dialog is still open
    // here, so the value is saved before it closes.
    PersistedFrameViewportAdjustment afterRestart;
    afterRestart.Reload();
    EXPECT_EQ(afterRestart.GetValue(), value());

    Press({Key::Enter, Key::Up, Key::Down}, 0.5);
    // No pan and a zoom of 1, the picture as it was before the dialog touched it.
    EXPECT_EQ(value(), engine::vec3(0, 0, 1));
    Press({Key::Enter}, 0.5);
    EXPECT_EQ(dialogs(), 0u);
}

TEST_F(DeveloperViews, TheSmallWindowBorrowsThePicture) {
    // Adding by class gives back the base type, hence the cast.
    auto& detector = static_cast<RedDetector&>(node.Add(engine::ClassOf<RedDetector>()));
    // Rendering starts switched off and the sizes are easy to recognise, so that both the
    // borrowing and the giving back can be seen below.
    detector.renderSettings = {false, 1, 2};
    manager.renderDebugText = true;
    manager.outputImageFitMode = OutputImageFitMode::AspectFitToParent;
    engine::Node& window = world.Root().AddChild("window");
    window.SetActive(false);
    auto& hud = world.Root().AddChild("hud").Add<DetectionHudManager>();
    hud.detectionHud = window.Add<engine::RawImage>();
    DetectionHudConfig& config = manager.detectionHudConfig;
    config.detectionHudManager = hud;
    config.detectionHudTriggers = On(Key::F7);
    config.detectionHudMoveLeftTriggers = On(Key::Left);
    config.detectionHudEnlargeTriggers = On(Key::PageUp);
    config.detectionHudShrinkTriggers = On(Key::PageDown);
    config.detectionHudAdjustmentCompleteTriggers = On(Key::Enter);
    loop.Run(0.05);

    // F7 opens the window and Left moves it by 10. Two steps larger and one smaller leave a scale
    // of 1.1. Enter fixes the window, so the last Left is ignored and x stays at -10 instead of
    // reaching -20.
    Press({Key::F7, Key::Left, Key::PageUp, Key::PageUp, Key::PageDown, Key::Enter, Key::Left});
    EXPECT_TRUE(window.IsActive());
    EXPECT_TRUE(manager.showDebugFrame);
    EXPECT_EQ(manager.outputImage, hud.detectionHud);
    EXPECT_TRUE(detector.renderSettings.shouldRender);
    EXPECT_EQ(window.position.x, -10);
    EXPECT_NEAR(window.scale.x, 1.1, 1e-5);
    EXPECT_EQ(config.hudState, DetectionHudState::Fixed);

    // Closing the window returns what it borrowed: the output image is empty again, and the fit
    // mode, debug text and node size have their earlier values.
    Press({Key::F7});
    EXPECT_FALSE(window.IsActive());
    EXPECT_FALSE(manager.outputImage);
    EXPECT_EQ(manager.outputImageFitMode, OutputImageFitMode::AspectFitToParent);
    EXPECT_TRUE(manager.renderDebugText);
    EXPECT_EQ(detector.renderSettings.renderNodeSize, 2);

    manager.showDebugFrame = true;  // the window that is off has nothing to give back
    // With the window's manager gone, F7 has nothing to open and must leave the flag alone.
    hud.GetNode().Destroy();
    Press({Key::F7});
    EXPECT_TRUE(manager.showDebugFrame);
}

TEST_F(DeveloperViews, DetectorsDrawOnWhite) {
    auto& detector = static_cast<RedDetector&>(node.Add(engine::ClassOf<RedDetector>()));
    engine::Node& page = world.Root().AddChild("page");
    auto& canvas = page.Add<engine::Canvas>();
    engine::Node& background = page.AddChild("background");
    background.SetActive(false);
    auto& view = page.Add<MachineViewManager>();
    view.canvas = canvas;
    view.blankBackground = background.Add<engine::RawImage>();
    manager.machineViewConfig.machineViewManager = view;
    manager.machineViewConfig.machineViewTriggers = On(Key::F8);
    Press({Key::F8});
    EXPECT_TRUE(background.IsActive());
    EXPECT_FALSE(view.blankBackground->texture);  // nothing was detected yet

    // Put in by hand, because this detector's own detection step does nothing.
    detector.latestDetection = std::make_shared<CvDetection>();
    // Only the 16:9 shape matters here; the picture takes its 160 by 90 pixels from the screen
    // size set in the fixture.
    detector.latestDetection->transformInfo.displayFrameSize = cv::Size2d(16, 9);
    loop.Run(0.05);
    const engine::Picture picture = view.blankBackground->texture->Read();
    EXPECT_EQ(engine::vec2(picture.width, picture.height), engine::vec2(160, 90));
    EXPECT_EQ(picture.At(80, 0), (engine::Color32{255, 0, 0, 255}));
    EXPECT_EQ(picture.At(80, 80), (engine::Color32{255, 255, 255, 255}));
}
