#include "engine/input/input.h"

#include <SDL.h>

#include "engine/async/frame_loop.h"
#include "engine/async/service.h"

namespace engine {

Input& Inputs() {
    return Service<Input>();
}

Input::Input() {
    Frames().frameBegins.Add(*this, [this] {
        now_ = next_;
        next_.down.reset();
        next_.up.reset();
        next_.repeated.reset();
        next_.scroll = vec2(0);
        next_.typed.clear();
    });
}

void Input::Press(Key key) {
    if (next_.held[size_t(key)]) {
        next_.repeated.set(size_t(key));
        return;
    }
    next_.held.set(size_t(key));
    next_.down.set(size_t(key));
}

void Input::Release(Key key) {
    if (!next_.held[size_t(key)]) return;
    next_.held.reset(size_t(key));
    next_.up.set(size_t(key));
}

void Input::ReleaseAll() {
    next_.up |= next_.held;
    next_.held.reset();
}

std::string Input::Clipboard() const {
    if (!SDL_WasInit(SDL_INIT_VIDEO)) return clipboard_;
    char* copied = SDL_GetClipboardText();
    std::string text = copied ? copied : "";
    SDL_free(copied);
    return text;
}
void Input::SetClipboard(const std::string& text) {
    clipboard_ = text;
    if (SDL_WasInit(SDL_INIT_VIDEO)) SDL_SetClipboardText(text.c_str());
}

void Input::SetCursorVisible(bool visible) {
    cursorVisible_ = visible;
    if (SDL_WasInit(SDL_INIT_VIDEO)) SDL_ShowCursor(visible);
}

}  // namespace engine
