#include <gmock/gmock.h>

#include <fstream>
#include <thread>

#include "engine/base/log.h"
#include "engine/base/storage.h"
#include "engine/graphics/draw.h"
#include "game/ui/widgets/screen_capture_share.h"
#include "game/ui/widgets/scroll_rect_relay.h"
#include "tests/engine/ui/page.h"

using namespace engine;
using namespace Halix::Util;

namespace {

// A desktop whose viewer writes down what it was given.
class SharingTest : public testing::Test {
protected:
    SharingTest() {
        std::filesystem::create_directories(folder);
        setenv("PATH", folder.c_str(), 1);
        Node& canvas = world.Root().AddChild("canvas");
        canvas.Add<Canvas>();
        Node& ground = canvas.AddChild("ground");
        ground.size = vec2(2000);
        shape = ground.Add<Shape>();
    }
    ~SharingTest() override {
        setenv("PATH", path.c_str(), 1);
        std::filesystem::remove_all(folder);
    }
    void InstallViewer(const std::string& ending) {
        std::ofstream(folder / "xdg-open") << "#!/bin/sh\necho \"$# $1\" >'" << (folder / "shown").string() << "'\n"
                                           << ending;
        std::filesystem::permissions(folder / "xdg-open", std::filesystem::perms::owner_all);
    }
    SharedScreen Share() {
        auto result = ScreenCaptureShare::ShareScreenCap("a picture.png");
        for (int i = 0; i < 2000 && !result.IsDone(); ++i) {
            frames.Run(.01);
            DrawInMemory(world, 64, 32);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return result.Result();
    }

    const std::string path = getenv("PATH");
    const std::filesystem::path folder = DataFolder() / "desktop", file = DataFolder() / "cache" / "a picture.png";
    LogCapture log;
    FrameLoop frames;
    World world{frames};
    Ref<Shape> shape;
};

TEST_F(SharingTest, ShowsTheNewestPictureInTheDesktopsViewer) {
    InstallViewer("exit 0\n");
    for (const Color32 color : {Color32{255, 0, 0, 255}, Color32{0, 0, 255, 255}}) {
        shape->color = ToColor(color);
        const SharedScreen shared = Share();
        EXPECT_TRUE(shared.shared);
        EXPECT_EQ(shared.result, ShareResult::Unknown);
        EXPECT_EQ(LoadPicture(file).At(5, 5), color);
    }
    EXPECT_EQ(ReadWholeFile(folder / "shown"), "1 " + file.string() + "\n") << "one argument, whatever is in the name";
    EXPECT_THAT(log.Texts(), testing::Contains("Shared file path: " + file.string()));
}

TEST_F(SharingTest, TellsWhenNothingWasShown) {
    EXPECT_FALSE(Share().shared) << "there is no viewer";
    InstallViewer("exit 4\n");
    const SharedScreen failed = Share();
    EXPECT_FALSE(failed.shared);
    EXPECT_FALSE(failed.result);
    InstallViewer("exec /bin/sleep 2\n");  // it stays open
    EXPECT_TRUE(Share().shared);
}

class RelayTest : public PageTest {};

TEST_F(RelayTest, DragsAndTheWheelBesideAListMoveIt) {
    Node window("window");
    window.size = {100, 100};
    window.Add<ScrollArea>().content = window.AddChild("content");
    auto& area = *Instantiate(window, canvas).Get<ScrollArea>();
    AddBox(*area.content, {100, 500});
    area.content->Add<VerticalGroup>();
    Node& beside = AddBox(canvas, {50, 100});
    beside.position.x = 200;
    beside.Add<Shape>();
    beside.Add<ScrollRectRelay>().relayTarget = area;
    Draw();
    loop.Run(.01);
    Drag(PixelOf(beside), {0, 50}, .2, true);
    EXPECT_NEAR(area.Offset().y, 50, .1);
    Inputs().MovePointer(PixelOf(beside));
    Inputs().TurnWheel({0, -1});
    RunFor(.3);
    EXPECT_NEAR(area.Offset().y, 110, .1);
}

}  // namespace
