#include "game/shell/screen_manager.h"

#include <gtest/gtest.h>

using namespace Durazi;

TEST(ScreenManager, OffersWindowsThatTheDesktopCanShowWhole) {
    using enum DisplayMode;
    using Resolution = ScreenManager::Resolution;
    struct Case {
        Resolution largestWindow;
        DisplayMode mode;
        Resolution wanted, chosen;
    };
    const Resolution native{1920, 1080};
    for (auto& c :
         {Case{{1910, 1020}, Windowed, {1920, 1080}, {1600, 900}},  // none is as large as wanted
          Case{{1910, 1020}, Windowed, {1300, 700}, {1344, 756}}, Case{{1910, 1020}, Windowed, {100, 100}, {640, 480}},
          Case{{600, 400}, Windowed, {1920, 1080}, {600, 400}}, Case{{1910, 1020}, FullScreen, {1280, 720}, native}}) {
        const auto screen = ScreenManager::ScreenConfig::Create(native, c.largestWindow);
        const auto [index, resolution] = screen.GetOptimalResolution(c.mode, c.wanted);
        EXPECT_EQ(resolution, c.chosen) << resolution.width << " by " << resolution.height;
        EXPECT_EQ(screen.GetAvailableResolutions(c.mode).at(size_t(index)), c.chosen);
    }
}
