// Keys, pointer and typed text. The window reports them, and so do tests and tools. Main thread only.
#pragma once
#include <bitset>
#include <string>

#include "engine/objects/geometry.h"

namespace engine {

// Also the buttons of the pointer, and the first button and Start of gamepads.
// clang-format off
enum class Key : uint8_t {
    A, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z,
    Digit0, Digit1, Digit2, Digit3, Digit4, Digit5, Digit6, Digit7, Digit8, Digit9,
    F1, F2, F3, F4, F5, F6, F7, F8, F9, F10, F11, F12,
    Escape, Enter, KeypadEnter, Space, Tab, Backspace, Delete, Home, End, PageUp, PageDown, Up, Down, Left, Right,
    LeftShift, RightShift, LeftControl, RightControl, LeftAlt, RightAlt,
    PointerLeft, PointerRight, PointerMiddle, Joystick, JoystickStart,
    Count
};

// clang-format on

class Input : public Owner {
public:
    Input();

    // The same all frame long. A key pressed and released between two frames went down and up in the second one.
    bool WentDown(Key key) const { return now_.down[size_t(key)]; }
    bool WentDownOrRepeats(Key key) const { return now_.down[size_t(key)] || now_.repeated[size_t(key)]; }
    bool IsHeld(Key key) const { return now_.held[size_t(key)]; }
    bool WentUp(Key key) const { return now_.up[size_t(key)]; }
    bool AnyWentDown() const { return now_.down.any(); }
    vec2 Pointer() const { return now_.pointer; }            // in pixels, from the bottom left corner of the window
    vec2 Scroll() const { return now_.scroll; }              // notches of the wheel; up and right are positive
    const std::string& Typed() const { return now_.typed; }  // in this frame, as the keyboard's language has it

    // Where down is, of length 1, in the axes of a device with a tilt sensor: x right, y up, z out of the screen. None:
    // the device has no sensor. Whoever reads the sensor writes it.
    std::optional<vec3> gravity;

    // What was copied here or, in a program with a window, anywhere on the desktop.
    std::string Clipboard() const;
    void SetClipboard(const std::string& text);

    bool IsCursorVisible() const { return cursorVisible_; }
    void SetCursorVisible(bool);

    // These take effect with the next frame.
    void Press(Key);  // of a held key: the system repeats it, as when text is typed
    void Release(Key);
    void MovePointer(vec2 position) { next_.pointer = position; }
    void TurnWheel(vec2 notches) { next_.scroll += notches; }
    void Type(const std::string& text) { next_.typed += text; }
    void ReleaseAll();  // nobody hears of keys that are let go while another window has the focus

private:
    struct State {
        std::bitset<size_t(Key::Count)> down, held, up, repeated;
        vec2 pointer{0}, scroll{0};
        std::string typed;
    };
    State now_, next_;
    std::string clipboard_;
    bool cursorVisible_ = true;
};

Input& Inputs();

}  // namespace engine
