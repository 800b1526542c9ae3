// What a loader has read from a file, a picture or a sound, takes in that file's new content while the game runs.
// Whoever holds it sees or hears that at once. Main thread.
#pragma once
#include <filesystem>
#include <typeinfo>

#include "engine/async/event.h"
#include "engine/objects/object.h"

namespace engine {

// Gives the old object what the fresh one holds, and returns what somebody may still be looking at.
using Renewal = std::shared_ptr<void> (*)(Object& old, Object& fresh);
Renewal RenewalOf(const Object&);  // null: such files are read at the next start

// Beside the loader: static const RenewedInPlace<Texture> pictures;
struct DeclaredRenewal {
    DeclaredRenewal(const std::type_info& type, Renewal renewal);
};
template <class T>
struct RenewedInPlace : DeclaredRenewal {
    RenewedInPlace()
        : DeclaredRenewal(typeid(T), [](Object& old, Object& fresh) -> std::shared_ptr<void> {
              T* const place = &static_cast<T&>(old);
              auto before = std::make_shared<T>(std::move(*place));
              std::destroy_at(place);  // for whoever remembers it by its id, another object stands there now
              std::construct_at(place, std::move(static_cast<T&>(fresh)));
              return before;
          }) {}
};

// When a file was last written, or what a file beside it says of it.
std::filesystem::file_time_type TimeOf(const std::filesystem::path& file);

Event<>& ContentRenewed();  // some files were read anew

}  // namespace engine
