#include "engine/program/gamepad.h"

#include <SDL.h>

#include "engine/base/format.h"
#include "engine/input/input.h"

namespace engine {

static SDL_GameController* gamepad = nullptr;

static void Open(int device) {
    if (!SDL_IsGameController(device)) {  // an unknown one: most have their buttons in this order
        char id[33];
        SDL_JoystickGetGUIDString(SDL_JoystickGetDeviceGUID(device), id, sizeof id);
        std::fill(id + 4, id + 8, '0');  // a sum over its name, which mappings leave out
        const char* order = "{0},Joystick,a:b0,b:b1,dpup:h0.1,dpright:h0.2,dpdown:h0.4,dpleft:h0.8,leftx:a0,lefty:a1,";
        SDL_GameControllerAddMapping(Format(order, id).c_str());
    }
    gamepad = SDL_GameControllerOpen(device);
}

enum class Part { Buttons, Stick };

// Buttons and stick may hold the same key: it is down while either does. A stick that trembles presses no key twice.
static void Hold(Key key, Part part, bool down) {
    static std::array<std::bitset<size_t(Key::Count)>, 2> held;
    const auto isHeld = [&] { return held[0][size_t(key)] || held[1][size_t(key)]; };
    const bool before = isHeld();
    held[size_t(part)][size_t(key)] = down;
    if (isHeld() != before) down ? Inputs().Press(key) : Inputs().Release(key);
}

static void TakeButton(int button, bool down) {
    static constexpr std::pair<int, Key> keys[]{
        {SDL_CONTROLLER_BUTTON_A, Key::Joystick},     {SDL_CONTROLLER_BUTTON_B, Key::Escape},
        {SDL_CONTROLLER_BUTTON_DPAD_UP, Key::Up},     {SDL_CONTROLLER_BUTTON_DPAD_DOWN, Key::Down},
        {SDL_CONTROLLER_BUTTON_DPAD_LEFT, Key::Left}, {SDL_CONTROLLER_BUTTON_DPAD_RIGHT, Key::Right}};
    for (auto [known, key] : keys)
        if (known == button) Hold(key, Part::Buttons, down);
}

static void TakeAxis(int axis, int value) {
    if (axis != SDL_CONTROLLER_AXIS_LEFTX && axis != SDL_CONTROLLER_AXIS_LEFTY) return;
    const bool isX = axis == SDL_CONTROLLER_AXIS_LEFTX;
    const float part = float(value) / 32768;
    for (auto [key, way] : {std::pair(isX ? Key::Left : Key::Up, -part), {isX ? Key::Right : Key::Down, part}})
        if (way > .6f || way < .4f) Hold(key, Part::Stick, way > .6f);
}

void TakeGamepadEvent(const SDL_Event& event) {
    auto isFirst = [](SDL_JoystickID id) {
        return gamepad && SDL_JoystickInstanceID(SDL_GameControllerGetJoystick(gamepad)) == id;
    };
    switch (event.type) {
        case SDL_JOYDEVICEADDED:
            if (!gamepad) Open(event.jdevice.which);
            break;
        case SDL_JOYDEVICEREMOVED:
            if (!isFirst(event.jdevice.which)) break;
            SDL_GameControllerClose(std::exchange(gamepad, nullptr));
            if (SDL_NumJoysticks() > 0) Open(0);
            for (const Key key : {Key::Joystick, Key::Escape, Key::Up, Key::Down, Key::Left, Key::Right})
                for (const Part part : {Part::Buttons, Part::Stick}) Hold(key, part, false);
            break;
        case SDL_CONTROLLERBUTTONDOWN:
        case SDL_CONTROLLERBUTTONUP:
            if (isFirst(event.cbutton.which)) TakeButton(event.cbutton.button, event.type == SDL_CONTROLLERBUTTONDOWN);
            break;
        case SDL_CONTROLLERAXISMOTION:
            if (isFirst(event.caxis.which)) TakeAxis(event.caxis.axis, event.caxis.value);
            break;
    }
}

}  // namespace engine
