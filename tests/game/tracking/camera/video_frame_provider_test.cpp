// Films that detectors see in a camera's place.
#include "game/tracking/camera/video_frame_provider.h"

#include <gtest/gtest.h>

#include "engine/base/log.h"
#include "engine/base/storage.h"
#include "engine/program/content.h"
#include "tests/engine/network/rude_server.h"

using namespace Lumora;

TEST(VideoFrameProvider, ShowsAFilmFromTheWebOrSaysWhyNot) {
    const auto picture = engine::ReadWholeFile(engine::AssetFolder() / "bodypose/astronaut.png");
    const std::string found = "HTTP/1.1 200 OK\r\n\r\n";
    const std::tuple<const char*, std::string, const char*> cases[]{
        {"/film.png?size=large", found + *picture, ""},
        {"/film.avi", found + "<html>Not here</html>", "neither an AVI file nor a folder"},
        {"/film.avi", "HTTP/1.1 404 Not Found\r\n\r\n", "answer 404"}};
    for (auto& [name, answer, problem] : cases) {
        const engine::LogCapture log;
        const RudeServer server(answer, "", {}, true);
        engine::FrameLoop loop;
        engine::World world{loop};
        auto& film = world.Root().Add<VideoFrameProvider>();
        film.video = "http://" + server.address + name;
        int frames = 0;
        film.captureProcessFrame.Add(film, [&](const ProcessFrame&) { ++frames; });
        const auto told = [&] {
            return std::ranges::any_of(
                log.Texts(), [&](auto& text) { return text.starts_with(film.video) && text.ends_with(problem); });
        };
        for (int i = 0; i < 5000 && frames == 0 && !told(); ++i) {
            loop.Run(0.02);
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
        }
        EXPECT_EQ(frames > 0, !*problem) << name;
        EXPECT_EQ(told(), frames == 0) << problem;
    }
}
