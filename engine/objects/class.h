// What data files need to make an object by the name of its class.
#pragma once
#include <memory>
#include <string_view>
#include <type_traits>
#include <vector>

#include "engine/objects/fields.h"

namespace engine {

class Component;

struct Class {
    std::string_view name;
    Object* (*construct)();
    bool isComponent = false;
    uint8_t hooks = 0;  // see Hooks: the per-frame calls that the class wants
    int order = 0;

    std::unique_ptr<Object> Make() const;
    const FieldList& Fields() const;
    static const Class* Find(std::string_view name);  // null when no class is called so
    static const std::vector<const Class*>& All();

    mutable std::unique_ptr<const FieldList> known;  // of Fields, once asked
    size_t number = NextNumber();                    // an index for whoever keeps something for each class

private:
    static size_t NextNumber();
};

namespace detail {

enum Hooks : uint8_t { FixedUpdateHook = 1, UpdateHook = 2, LateUpdateHook = 4 };

// A hook that a class does not override still has the type of Component's. The outer `requires` makes a hook
// that is private in T count as overridden.
template <class Hook>
concept Inherited = std::is_same_v<Hook, void (Component::*)()>;
template <class T>
constexpr uint8_t HooksOf() {
    uint8_t hooks = 0;
    if constexpr (!requires { requires Inherited<decltype(&T::OnFixedUpdate)>; }) hooks |= FixedUpdateHook;
    if constexpr (!requires { requires Inherited<decltype(&T::OnUpdate)>; }) hooks |= UpdateHook;
    if constexpr (!requires { requires Inherited<decltype(&T::OnLateUpdate)>; }) hooks |= LateUpdateHook;
    return hooks;
}

}  // namespace detail

template <class T>
const Class& ClassOf() {
    static const Class c = [] {
        Class c{TypeName<T>(), []() -> Object* { return new T; }, false, 0, 0, nullptr};
        if constexpr (std::is_base_of_v<Component, T>) {
            c.isComponent = true;
            c.hooks = detail::HooksOf<T>();
            c.order = T::callOrder;
        }
        return c;
    }();
    return c;
}

void RegisterClass(const Class&);
// Makes a class known to data files. One line in the class's own source file, outside its namespace:
//     template struct engine::Registered<Durazi::Score>;
template <class T>
struct Registered {
    static inline const bool done = (RegisterClass(ClassOf<T>()), true);
};

}  // namespace engine
