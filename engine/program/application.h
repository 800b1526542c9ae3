// The program as a whole: its start, what the system tells it, and its end.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "engine/async/event.h"

namespace engine {

class Application {
public:
    // Before anything is kept. A copy that was closed a moment ago may still be saving; it gets three seconds.
    void AwaitOldCopy() const;
    void KeepLogFile();  // first of all: in the data folder, and with the stack should the program crash

    // Another one holds the player's data: whatever happens in this one would be lost.
    bool IsSecondCopy() const;

    // Something to do before the first scene is loaded. Steps run in the order of their list; one that throws is
    // logged with its name, and the next ones run all the same.
    struct StartStep {
        std::string name;
        std::function<void()> run;
    };
    void Start(const std::vector<StartStep>& steps);

    // In between the game is minimised and no frame runs. Whoever holds a device lets go of it, and takes none.
    Event<> paused, resumed;
    Event<> focusGained, focusLost;
    Event<> quitting;  // the last moment to save something: everything still exists

    bool IsPaused() const { return paused_; }
    bool HasFocus() const { return focused_; }
    bool IsQuitting() const { return quitting_; }
    int frameLimit = 0;                // frames a second; 0: as many as the display shows
    int vSyncCount = 1;                // how often the display shows each picture; 0: pictures don't wait for it
    void Quit() { quitting_ = true; }  // ends the program after the current frame

    // For the window, and for tests in its place. Events are raised only when something changes.
    void SetPaused(bool);
    void SetFocused(bool);
    void End();  // after the last frame: tells everybody and saves the preferences. Only the first call counts

private:
    bool paused_ = false, focused_ = true, quitting_ = false, hasEnded_ = false;
};

Application& App();  // exists as long as the process

}  // namespace engine
