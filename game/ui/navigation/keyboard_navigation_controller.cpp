#include "game/ui/navigation/keyboard_navigation_controller.h"

#include "game/ui/navigation/key_responder.h"

using namespace engine;
template struct engine::Registered<Halix::KeyboardNavigation::SimpleKeyboardNavigationManager>;

namespace Halix::KeyboardNavigation {

bool KeyStateMachine::Run() {
    const double now = Frames().UnscaledTime();
    if (Inputs().WentDown(key_)) {
        nextRepeatTime_ = now + firstRepeatDelay_;
        return true;
    }
    if (Inputs().WentUp(key_)) nextRepeatTime_ = -1;
    if (!Inputs().IsHeld(key_) || !FrameLoop::Reached(now, nextRepeatTime_)) return false;
    nextRepeatTime_ = now + repeatInterval_;
    return true;
}

void KeyboardNavigationController::OnUpdate() {
    if (only && only.Get() != this) return;
    const Input& input = Inputs();
    if (input.WentDown(engine::Key::Escape)) OnKey.Raise(Key::Escape);
    if (input.WentDown(engine::Key::Enter) || input.WentDown(engine::Key::KeypadEnter) ||
        input.WentDown(engine::Key::Joystick))
        OnKey.Raise(Key::Enter);
    if (upStateMachine_.Run()) OnKey.Raise(Key::Up);
    if (downStateMachine_.Run()) OnKey.Raise(Key::Down);
    if (leftStateMachine_.Run()) OnKey.Raise(Key::Left);
    if (rightStateMachine_.Run()) OnKey.Raise(Key::Right);
}

bool WentDown(engine::Key key) {
    return !KeyboardNavigationController::only && Inputs().WentDown(key);
}

void PassKey(KeyboardNavigationController::Key key, KeyResponder& root) {
    using Key = KeyboardNavigationController::Key;
    switch (key) {
        case Key::Escape:
            return root.HandleBack();
        case Key::Enter:
            return root.HandleEnter();
        case Key::Up:
            return void(root.HandleNavigation(NavigationKey::Up));
        case Key::Down:
            return void(root.HandleNavigation(NavigationKey::Down));
        case Key::Left:
            return void(root.HandleNavigation(NavigationKey::Left));
        case Key::Right:
            return void(root.HandleNavigation(NavigationKey::Right));
    }
    throw std::out_of_range("key");
}

void SimpleKeyboardNavigationManager::Fields(FieldList& f) {
    FIELDS(f, Optional(activeKeyResponder));
}

void SimpleKeyboardNavigationManager::OnCreate() {
    if (!activeKeyResponder) activeKeyResponder = GetNode().Get<KeyResponder>();
    GetNode().Add<KeyboardNavigationController>().OnKey.Add(
        *this, [this](KeyboardNavigationController::Key key) { HandleKey(key); });
}

void SimpleKeyboardNavigationManager::OnFixedUpdate() {
    if (std::exchange(isWaiting_, false) && activeKeyResponder) activeKeyResponder->Activate(nullptr, true);
}

void SimpleKeyboardNavigationManager::OnDisable() {
    if (activeKeyResponder) activeKeyResponder->Deactivate(nullptr);
}

void SimpleKeyboardNavigationManager::HandleKey(KeyboardNavigationController::Key key) {
    if (activeKeyResponder && IsActiveAndEnabled()) PassKey(key, *activeKeyResponder);
}

}  // namespace Halix::KeyboardNavigation
