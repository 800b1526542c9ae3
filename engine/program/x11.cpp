#include "engine/program/x11.h"

#include <SDL.h>
#include <SDL_syswm.h>  // brings the headers of X11, whose names are kept out of all other files

#include "engine/base/log.h"

namespace engine {

void ShowUnderX11(SDL_Window* window) {
    SDL_SysWMinfo system;
    SDL_VERSION(&system.version);
    if (!SDL_GetWindowWMInfo(window, &system) || system.subsystem != SDL_SYSWM_X11) return;
    // When the X server ends, its library would call exit(): objects would go while other threads still use them.
    XSetIOErrorHandler([](Display*) -> int {
        LogError("The display has gone, so the game ends");
        std::_Exit(1);
    });
    const auto [display, id] = system.info.x11;
    constexpr int step = 10, patience = 500, most = 5000;  // milliseconds
    for (int waited = 0; waited < most; waited += step) {
        if (waited % patience == 0) XMapRaised(display, id);
        XWindowAttributes now;
        if (XGetWindowAttributes(display, id, &now) && now.map_state != IsUnmapped) return;
        SDL_Delay(step);
    }
}

}  // namespace engine
