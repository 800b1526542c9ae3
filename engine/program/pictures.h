// The pictures that were shown. After a slow one the game runs several frames before the next (catch_up.h), so whoever
// tells how smoothly it runs counts these, not frames. Main thread.
#pragma once
#include <deque>

#include "engine/async/event.h"

namespace engine {

struct PictureTime {
    float whole, work;  // seconds since the picture before it, and what the main thread did of them
};

class Pictures {
public:
    Event<const PictureTime&> shown;
    const std::deque<PictureTime>& Recent() const { return recent_; }  // some hundred, the newest last
    void Add(const PictureTime&);                                      // the main loop's part

private:
    std::deque<PictureTime> recent_;
};
Pictures& ShownPictures();  // the program's

}  // namespace engine
