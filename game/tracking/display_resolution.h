// Lowers the display's resolution while tracking runs, so that the pose network gets the time.
#pragma once
#include "game/tracking/global_options.h"

namespace Lumora {

// The screen that the game is on.
class IDisplay {
public:
    virtual ~IDisplay() = default;
    virtual Resolution FullSize() = 0;  // pixels; 0 while there is none
    virtual bool IsFullScreen() = 0;
    virtual void SetResolution(Resolution) = 0;  // full screen
};

class DisplayResolutionManager {
public:
    static DisplayResolutionManager instance;
    IDisplay* display = nullptr;  // null: that of the main window; without a window nothing happens here

    void SetFixedResolution(int height);  // wins over the performance mode
    void ClearFixedResolution() { SetFixedResolution(0); }
    // Requests nest: the full height returns when every one is taken back.
    void EnterPerformanceMode();
    void ExitPerformanceMode();

private:
    IDisplay* Display() const;
    void UpdateResolution();
    void SetResolutionByHeight(int height);

    Resolution original_;  // of the display, taken once
    int fixedHeight_ = 0, performanceModeCount_ = 0;
};

namespace NativeBindings {
void OpenSettings();  // the system's page where a player can allow the camera
}
namespace NativeSettingManager {
void ApplyPlatformSpecificSetting();  // when tracking starts
}

}  // namespace Lumora
