// Lets players share what they see.
#pragma once
#include "engine/async/task.h"

namespace Halix::Util {

enum class ShareResult { Unknown, Shared, NotShared };

struct SharedScreen {
    bool shared = false;
    std::optional<ShareResult> result;  // none: nothing was shown
    std::string shareTarget;            // the program that took it, where the system says so
};

class ScreenCaptureShare {
public:
    // Keeps the next picture as a PNG file of that name, in place of an earlier one, and shows it in the desktop's own
    // viewer, from where it goes wherever the player likes.
    static engine::Task<SharedScreen> ShareScreenCap(std::string fileName);
};

}  // namespace Halix::Util
