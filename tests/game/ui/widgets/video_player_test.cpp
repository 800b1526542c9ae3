#include "game/ui/widgets/video_player.h"

#include <gmock/gmock.h>

#include <opencv2/core.hpp>
#include <thread>

#include "engine/animation/feedback.h"
#include "engine/base/log.h"
#include "engine/base/storage.h"
#include "engine/objects/library.h"
#include "engine/ui/image.h"
#include "game/devtools/film_writer.h"
#include "game/tracking/camera/film.h"
#include "game/ui/widgets/splash_screen.h"

using namespace engine;
using namespace Durazi;

namespace {

class VideoPlayerTest : public testing::Test {
protected:
    // Twelve pictures, 10 a second: each is a little brighter than the one before, and blue in its lower half.
    VideoPlayerTest() {
        std::filesystem::create_directories(folder);
        FilmWriter film(folder / "film.ivf", 64, 32, 10);
        for (int i = 0; i < 12; ++i) {
            Picture picture{64, 32, std::vector<Color32>(64 * 32, {uint8_t(20 * i), 0, 0, 255})};
            std::fill(picture.pixels.begin() + 64 * 16, picture.pixels.end(), Color32{0, 0, 200, 255});
            film.Add(picture);
        }
        film.Finish();
        Node& node = world.Root().AddChild("film");
        image = node.Add<RawImage>();
        player = node.Add<VideoPlayer>();
        player->image = image;
        player->clip = Library(folder).Load<VideoClip>("film");
        player->prepareCompleted.Add(node, [this] { happened += "ready "; });
        player->loopPointReached.Add(node, [this] { happened += "end "; });
    }
    ~VideoPlayerTest() override { std::filesystem::remove_all(folder); }

    void Run(double seconds) {
        for (double passed = 0; passed < seconds - 1e-9; passed += .05) frames.Run(.05);
    }
    // The jobs that read ahead get the time that they need, however busy the machine is.
    void RunUntil(const std::function<bool()>& isSo, double frame = .02) {
        for (int i = 0; i < 10000 && !isSo(); ++i) {
            frames.Run(frame);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        EXPECT_TRUE(isSo());
    }
    void RunUntilReady() {
        RunUntil([this] { return player->IsPrepared(); }, 0);
    }
    int Shown() const {  // the number of the picture
        return image->texture ? int(std::lround(image->texture->Read().At(10, 5).r / 20.)) : -1;
    }

    const std::filesystem::path folder = DataFolder() / "films";
    FrameLoop frames;
    World world{frames};
    Ref<RawImage> image;
    Ref<VideoPlayer> player;
    std::string happened;
};

TEST_F(VideoPlayerTest, ReadsPicturesInAnyOrder) {
    const auto film = Lumora::Film::Open(folder / "film.ivf");
    EXPECT_EQ(film->length, 12);
    EXPECT_EQ(film->fps, 10);
    cv::Mat frame;
    for (int picture : {0, 1, 7, 3, 11, 11, 0}) {
        film->Read(picture, frame);
        ASSERT_EQ(frame.size(), cv::Size(64, 32));
        EXPECT_NEAR(frame.at<cv::Vec4b>(26, 10)[0], 20 * picture, 6) << "the bottom row comes first";
        EXPECT_NEAR(frame.at<cv::Vec4b>(5, 10)[2], 200, 8);
    }

    const std::string whole = *ReadWholeFile(folder / "film.ivf");
    WriteFileSafely(folder / "short.ivf", whole.substr(0, whole.size() - 10));
    EXPECT_EQ(Lumora::Film::Open(folder / "short.ivf")->length, 11);
    for (const std::string& wrong : {std::string("DKIF"), "RIFF" + whole.substr(4), whole.substr(0, 50)}) {
        WriteFileSafely(folder / "wrong.ivf", wrong);
        EXPECT_THROW(Lumora::Film::Open(folder / "wrong.ivf"), std::runtime_error);
    }
}

TEST_F(VideoPlayerTest, PlaysOnceOrInALoop) {
    player->playOnAwake = false;
    RunUntilReady();
    Run(.3);
    EXPECT_EQ(Shown(), 0) << "it waits";
    player->Play();
    const double begin = frames.Time();
    RunUntil([this] { return Shown() >= 5; });
    EXPECT_GT(frames.Time() - begin, .49);
    EXPECT_EQ(happened, "ready ");
    RunUntil([this] { return !player->IsPlaying(); });
    EXPECT_GT(frames.Time() - begin, 1.19);
    EXPECT_EQ(Shown(), 11);
    EXPECT_EQ(happened, "ready end ");

    player->isLooping = true;
    player->Play();
    RunUntil([this] { return happened == "ready end end end "; });
    EXPECT_TRUE(player->IsPlaying());
    RunUntil([this] { return Shown() == 3; });
}

TEST_F(VideoPlayerTest, ADamagedFilmIsToldOnce) {
    RunUntilReady();
    LogCapture log;
    auto gone = std::make_shared<VideoClip>();
    gone->file = folder / "gone.ivf";
    player->clip = gone;
    RunUntil([&] { return !log.Lines().empty(); });
    Run(.5);
    EXPECT_THAT(log.Texts(), testing::ElementsAre(testing::HasSubstr("gone.ivf: there is no such film")));
    EXPECT_FALSE(player->IsPrepared());
}

TEST_F(VideoPlayerTest, BackgroundsFadeOverToTheirFilm) {
    Node& node = world.Root().AddChild("background");
    auto &film = node.AddChild("film").Add<Image>(), &still = node.AddChild("still").Add<Image>();
    still.color = {.2f, .4f, .6f, 1};
    Node source("background");
    auto& background = source.Add<AnimatingBackground>();
    background.backgroundVideoPlayer = *player;
    background.fadeInGraphics = {film};
    background.fadeOutGraphics = {still};
    Instantiate(source, node);
    EXPECT_EQ(film.color, vec4(0));
    RunUntilReady();
    Run(.6);
    EXPECT_EQ(film.color, vec4(1));
    EXPECT_EQ(still.color, vec4(.2f, .4f, .6f, 0));
}

TEST_F(VideoPlayerTest, SplashShowsItsFilmAndGoes) {
    Node& node = world.Root().AddChild("splash");
    auto& sequence = node.Add<FeedbackSequence>();
    auto& splash = node.Add<Halix::HalixSplashScreen>();
    splash.videoPlayer = player;
    splash.revealAnimator = sequence;
    player->playOnAwake = false;
    const Task<> play = splash.Play();
    RunUntilReady();
    Run(1);
    EXPECT_FALSE(play.IsDone());
    RunUntil([&] { return play.IsDone(); });
    const Ref<Node> alive = node;
    sequence.steps.push_back(std::make_unique<ActivateStep>());  // fails: it has no target
    splash.Dismiss();
    Run(.1);
    EXPECT_FALSE(alive) << "it must not cover the screen for good";
}

}  // namespace
