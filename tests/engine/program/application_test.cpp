/*
 * Runs an Application from its start-up steps to its end and records in one string which events it
 * tells, and in which order.
 */
#include "engine/program/application.h"

#include <gtest/gtest.h>

#include "engine/base/log.h"
#include "engine/base/storage.h"

using namespace engine;

TEST(Application, StartsInOrderAndTellsChanges) {
    Application app;
    Owner listener;
    std::string trace;
    LogCapture log;
    app.Start({{"first", [&] { trace += "1 "; }},
               {"second", [] { throw std::runtime_error("no network"); }},
               {"third", [&] { trace += "3 "; }}});
    // The failed step is logged under its name and does not keep the third from running.
    ASSERT_EQ(log.Lines().size(), 1u);
    EXPECT_EQ(log.Lines()[0], (LogLine{LogLevel::Error, "start-up step 'second': no network"}));

    app.paused.Add(listener, [&] { trace += "paused "; });
    app.resumed.Add(listener, [&] { trace += "resumed "; });
    app.focusLost.Add(listener, [&] { trace += "away "; });
    app.focusGained.Add(listener, [&] { trace += "back "; });
    app.quitting.Add(listener, [&] {
        trace += "end";
        Prefs().SetInt("last", 1);
    });
    app.SetPaused(true);
    // Repeating the current state tells nothing.
    app.SetPaused(true);
    app.SetFocused(false);
    app.SetFocused(true);
    app.SetPaused(false);
    app.Quit();
    for (int times = 0; times < 2; ++times) app.End();  // the display may go meanwhile
    EXPECT_EQ(trace, "1 3 paused away back resumed end");
    // A new Preferences object finds the value, so what a quitting handler sets is still stored.
    EXPECT_EQ(Preferences().GetInt("last"), 1);
}
