// Films that detectors see in a camera's place.
#include "game/tracking/camera/video_frame_provider.h"

#include <gtest/gtest.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <thread>

#include "engine/base/log.h"
#include "engine/base/storage.h"
#include "engine/program/content.h"

using namespace Lumora;

namespace {

// Tells everybody who asks the same.
class Server {
public:
    explicit Server(std::string answer) {
        sockaddr_in place{.sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
        socklen_t size = sizeof place;
        if (bind(listener_, (sockaddr*)&place, size) || listen(listener_, 5) ||
            getsockname(listener_, (sockaddr*)&place, &size))
            throw std::runtime_error("no port");
        address = "http://127.0.0.1:" + std::to_string(ntohs(place.sin_port));
        thread_ = std::thread([this, answer = std::move(answer)] {
            for (int peer; (peer = accept(listener_, nullptr, nullptr)) >= 0; close(peer)) {
                char asked[4096];
                if (recv(peer, asked, sizeof asked, 0) > 0) send(peer, answer.data(), answer.size(), MSG_NOSIGNAL);
            }
        });
    }
    ~Server() {
        shutdown(listener_, SHUT_RDWR);
        thread_.join();
        close(listener_);
    }
    std::string address;

private:
    const int listener_ = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    std::thread thread_;
};

}  // namespace

TEST(VideoFrameProvider, ShowsAFilmFromTheWebOrSaysWhyNot) {
    const auto picture = engine::ReadWholeFile(engine::AssetFolder() / "bodypose/astronaut.png");
    const std::string found = "HTTP/1.1 200 OK\r\n\r\n";
    const std::tuple<const char*, std::string, const char*> cases[]{
        {"/film.png?size=large", found + *picture, ""},
        {"/film.avi", found + "<html>Not here</html>", "neither an AVI file nor a folder"},
        {"/film.avi", "HTTP/1.1 404 Not Found\r\n\r\n", "answer 404"}};
    for (auto& [name, answer, problem] : cases) {
        const engine::LogCapture log;
        const Server server(answer);
        engine::FrameLoop loop;
        engine::World world{loop};
        auto& film = world.Root().Add<VideoFrameProvider>();
        film.video = server.address + name;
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
