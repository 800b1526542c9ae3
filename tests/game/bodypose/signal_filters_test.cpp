#include "game/bodypose/signal_filters.h"

#include <gtest/gtest.h>

using namespace Durazi;

TEST(SignalFilters, AnswerWhatTheyShould) {
    struct Case {
        const char* what;
        std::function<float(float x, float t)> filter;
        std::vector<std::array<float, 3>> samples;  // time, value, answer
    };
    OneEuroFilter euro(1, 0.07f, 1);
    MovingAverageFilter average(3);
    SingleExponentialFilter predict(0.5f, "predict"), lowpass(0.5f, "lowpass");
    const Case cases[]{
        {"1-euro",
         [&](float x, float t) { return euro.Filter(x, t); },
         {{0, 100, 100}, {.1f, 110, 106.993f}, {.2f, 110, 108.874f}, {.3f, 90, 94.307f}}},
        {"moving average",
         [&](float x, float) { return average.Filter(x); },
         {{0, 1, 1}, {0, 2, 1.5f}, {0, 3, 2}, {0, 4, 3}}},
        {"prediction looks at the sample before",
         [&](float x, float) { return predict.Filter(x); },
         {{0, 4, 4}, {0, 8, 4}, {0, 0, 6}}},
        {"low pass", [&](float x, float) { return lowpass.Filter(x); }, {{0, 4, 4}, {0, 8, 6}, {0, 0, 3}}},
    };
    for (auto& c : cases)
        for (auto [time, value, answer] : c.samples)
            EXPECT_NEAR(c.filter(value, time), answer, 1e-3) << c.what << " of " << value;

    std::vector<float> odd{5, 1, 3}, even{4, 1, 2, 9};
    EXPECT_EQ(MovingAverageFilter::Median(odd), 3);
    EXPECT_EQ(MovingAverageFilter::Median(even), 3);
}
