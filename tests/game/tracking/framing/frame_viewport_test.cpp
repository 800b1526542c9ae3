/*
 * Checks how a chain of framing adjustments (shift x, shift y, zoom) becomes a pixel rectangle of
 * the raw frame, how an adjustment is limited, and how it is stored. The table calls one pure
 * function; the other tests drive adjustment objects, and the last passes a value between two of
 * them through the data folder.
 */
#include "game/tracking/framing/frame_viewport.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include "engine/base/storage.h"

using namespace Lumora;
using engine::vec3;

TEST(FrameViewport, RectanglesInTheRawFrame) {
    const float wide = 16.f / 9, narrow = 4.f / 3;
    struct Case {
        cv::Size frame;
        float ratio;
        std::vector<vec3> adjustments;
        bool mirrored, inverted;
        cv::Rect viewport;
    };
    // The last row: 0.1 of 1280 is 128, mirrored to the left, so the centre is x = 512. The shifts
    // in y are -72 and then +36, a tenth of the 360 rows left by the first crop; their sum puts
    // the centre at 360 + 36 = 396. The size is 640x360 / 1.25 = 512x288, hence the corner (256,
    // 252).
    const Case cases[] = {
        {{1280, 720}, wide, {}, true, true, {0, 0, 1280, 720}},
        {{640, 480}, wide, {}, false, false, {0, 60, 640, 360}},
        {{640, 480}, narrow, {}, false, false, {0, 0, 640, 480}},
        {{720, 1280}, wide, {}, false, false, {0, 438, 720, 404}},  // 437.5 and 842.5: to the even neighbours
        {{1280, 720}, wide, {{0, 0, 2}}, false, false, {320, 180, 640, 360}},
        {{1280, 720}, wide, {{0.25, 0, 2}}, false, false, {640, 180, 640, 360}},
        {{1280, 720}, wide, {{0.25, 0, 2}}, true, false, {0, 180, 640, 360}},
        // The player's framing acts first, then a crop to 80 % that keeps the bottom.
        {{1280, 720}, wide, {{0.1f, -0.1f, 2}, {0, 0.1f, 1.25f}}, true, true, {256, 252, 512, 288}},
    };
    for (auto& c : cases)
        EXPECT_EQ(ViewportInFrame(c.ratio, c.adjustments, c.frame.width, c.frame.height, c.mirrored, c.inverted),
                  c.viewport);
}

TEST(FrameViewport, AdjustmentsNeverLeaveTheFrame) {
    TransientFrameViewportAdjustment adjustment;
    // Zoom 2 shows half of the frame, so the centre can move by (1 - 1/2) / 2 = 0.25 at most.
    adjustment.SetValue({0.4f, -0.4f, 2});
    EXPECT_EQ(adjustment.GetValue(), vec3(0.25f, -0.25f, 2));
    // 2 - 3 falls below the smallest zoom, 1, which leaves no room for a shift.
    adjustment.AdjustValue({0, 0, -3});
    EXPECT_EQ(adjustment.GetValue(), vec3(0, 0, 1));
}

TEST(FrameViewport, TheFramingOfThePlayerIsKept) {
    auto before = engine::DataFolder();
    // The data folder is global. The process id keeps parallel runs apart, and the old folder is
    // put back at the end.
    engine::SetDataFolder(std::filesystem::temp_directory_path() / ("framing_" + std::to_string(getpid())));
    PersistedFrameViewportAdjustment written, read;
    written.SetValue({0.1f, 0, 2});
    read.Reload();
    EXPECT_EQ(read.GetValue(), vec3(0.1f, 0, 2));
    written.ResetValue();
    read.Reload();
    EXPECT_EQ(read.GetValue(), vec3(0, 0, 1));
    std::filesystem::remove_all(engine::DataFolder());
    engine::SetDataFolder(before);
}
