// Sound and the program as a whole.
#include <algorithm>
#include <cstdlib>
#include <thread>

#include "engine/sound/sound.h"
#include "tools/measure/figure.h"

using namespace engine;
using namespace std::chrono_literals;

namespace {

const Figure firstPicture("from the program's start to its first picture, and out again", 500ms, [](auto& state) {
    const auto folder = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    const std::string play = "'" + (folder / "calyra").string() + "' --no-window --seconds 0 2>/dev/null";
    for (auto _ : state)
        if (std::system(play.c_str()) != 0) state.SkipWithError("the game does not start");
});

// How far the game's idea of the song's position was off when the device asked for each block: a minute of them.
const std::vector<double>& ClockErrors() {
    static std::vector<double> errors;
    if (!errors.empty()) return errors;
    setenv("SDL_AUDIODRIVER", "dummy", 0);  // a device that only keeps time
    FrameLoop loop;
    if (!Sounds().OpenDevice()) return errors;
    auto play = [&](double seconds) {
        for (const double end = Sounds().Time() + seconds; Sounds().Time() < end;) {
            loop.Run(Sounds().SecondsPassed());
            std::this_thread::sleep_for(16ms);
        }
    };
    play(5);  // until it knows the device
    const uint32_t first = Sounds().Clock().Blocks();
    play(60);
    for (uint32_t i = first; i != Sounds().Clock().Blocks(); ++i) errors.push_back(Sounds().Clock().Error(i));
    return errors;
}

void Report(benchmark::State& state, double seconds) {
    for (auto _ : state) {
    }
    state.counters["seconds"] = seconds;
}

const Figure clockError("error of the sound clock, for 99 % of a minute", 2ms, [](auto& state) {
    std::vector<double> errors;
    for (double error : ClockErrors()) errors.push_back(std::abs(error));
    std::sort(errors.begin(), errors.end());
    Report(state, errors.empty() ? 1 : errors[errors.size() * 99 / 100]);
});

const Figure clockDrift("drift of the sound clock in that minute", 1ms, [](auto& state) {
    const auto& errors = ClockErrors();
    auto middle = [](std::vector<double> part) {
        std::nth_element(part.begin(), part.begin() + std::ptrdiff_t(part.size() / 2), part.end());
        return part[part.size() / 2];
    };
    const auto part = std::ptrdiff_t(errors.size() / 6);
    const double drift =
        errors.empty() ? 1
                       : middle({errors.end() - part, errors.end()}) - middle({errors.begin(), errors.begin() + part});
    Report(state, std::abs(drift));
});

}  // namespace
