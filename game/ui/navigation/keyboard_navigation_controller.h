// The only place where raw keys become steps of the focus.
#pragma once
#include "engine/input/input.h"
#include "engine/objects/scene.h"

namespace Halix::KeyboardNavigation {

class KeyResponder;

// A held key: fires when it goes down, then again and again, whatever the game's time does.
class KeyStateMachine {
public:
    static constexpr double defaultFirstRepeatDelay = .5, defaultRepeatInterval = .2;  // seconds

    explicit KeyStateMachine(engine::Key key, double firstRepeatDelay = defaultFirstRepeatDelay,
                             double repeatInterval = defaultRepeatInterval)
        : key_(key), firstRepeatDelay_(firstRepeatDelay), repeatInterval_(repeatInterval) {}
    bool Run();  // once a frame; true: it fires now

private:
    engine::Key key_;
    double firstRepeatDelay_, repeatInterval_;
    double nextRepeatTime_ = -1;
};

class KeyboardNavigationController final : public engine::Component {
public:
    enum class Key { Escape, Enter, Up, Down, Left, Right };
    void OnUpdate() override;

    engine::Event<Key> OnKey;
    static inline engine::Ref<KeyboardNavigationController> only;  // while it exists no other one hears keys

private:
    KeyStateMachine upStateMachine_{engine::Key::Up}, downStateMachine_{engine::Key::Down},
        leftStateMachine_{engine::Key::Left}, rightStateMachine_{engine::Key::Right};
};

void PassKey(KeyboardNavigationController::Key key, KeyResponder& root);

// For pages with keys besides those of the focus: not while another page has all of them for itself.
bool WentDown(engine::Key key);

// Gives the keys to the root of a page while it is there. For pages of their own, without a view stack.
class SimpleKeyboardNavigationManager final : public engine::Component {
public:
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnEnable() override { isWaiting_ = true; }
    void OnFixedUpdate() override;
    void OnDisable() override;

    engine::Ref<KeyResponder> activeKeyResponder;  // none: the one on its own node
    void HandleKey(KeyboardNavigationController::Key key);

private:
    bool isWaiting_ = false;  // the page is complete with the next fixed step
};

}  // namespace Halix::KeyboardNavigation
