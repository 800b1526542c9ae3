// The kinds of all types that fields can have. Included by fields.h.
#pragma once
#include <map>
#include <optional>
#include <set>
#include <vector>

#include "engine/objects/fields.h"
#include "engine/objects/object.h"

namespace engine {

// Moves the value into a new one on the heap. The shared_ptr<void> remembers how to destroy a T,
// so the caller can hold or drop the result without knowing its type. The source stays behind as
// T's move constructor leaves it.
template <class T>
std::shared_ptr<void> TakeOut(void* from) {
    return std::make_shared<T>(std::move(*static_cast<T*>(from)));
}
template <class T>
void Assign(void* to, const void* from) {
    *static_cast<T*>(to) = *static_cast<const T*>(from);
}

// ---- plain values

template <>
struct KindOf<bool> {
    // bool also counts as an integral type; this full specialisation wins over the one below.
    // Without it flags would be of the form Integer, and JSON would get 1 and 0 instead of true
    // and false.
    static constexpr Kind value{.form = Kind::Flag, .size = sizeof(bool)};
};
template <class T>
    requires std::is_integral_v<T>
struct KindOf<T> {
    static constexpr Kind value{.form = Kind::Integer, .isSigned = std::is_signed_v<T>, .size = sizeof(T)};
};
template <class T>
    requires std::is_floating_point_v<T>
struct KindOf<T> {
    static constexpr Kind value{.form = Kind::Real, .size = sizeof(T)};
};
template <>
struct KindOf<std::string> {
    static constexpr Kind value{.form = Kind::Text, .size = sizeof(std::string), .take = TakeOut<std::string>};
};
template <class T>
    requires std::is_enum_v<T>
struct KindOf<T> {
    static constexpr Kind value{.form = Kind::Choice,
                                .isSigned = std::is_signed_v<std::underlying_type_t<T>>,
                                .size = sizeof(T),
                                .choices = EnumTableOf<T>};
};

// ---- records and collections

template <PlainRecord T>
struct KindOf<T> {
    // Does nothing for a record without a Loaded method, so the pointer in the Kind is set for
    // plain records either way.
    static void Loaded(void* record) {
        if constexpr (requires(T& t) { t.Loaded(); }) static_cast<T*>(record)->Loaded();
    }
    // Chosen at compile time: a function that forwards to T's ReadList, or null when T has none,
    // which marks a record that can't be written as a list. The return type is spelled out because
    // a lambda and nullptr would not agree on one.
    static constexpr auto ReadList() -> decltype(Kind::fromList) {
        if constexpr (requires(T& t, Reader& reader, const Value& list) { t.ReadList(reader, list); })
            return [](void* record, Reader& reader, const Value& list) {
                static_cast<T*>(record)->ReadList(reader, list);
            };
        return nullptr;
    }
    static constexpr Kind value{
        .form = Kind::Record, .size = sizeof(T), .fields = FieldsOf<T>, .loaded = Loaded, .fromList = ReadList()};
};

template <class T>
struct KindOf<std::vector<T>> {
    using List = std::vector<T>;
    static Kind::Items Items(const void* list) {
        auto& items = *static_cast<const List*>(list);
        return {items.data(), items.size()};
    }
    // Builds a new vector and swaps it in, so nothing of the old items shows through and T needs
    // only a default constructor. The old items are destroyed when fresh goes out of scope, and
    // pointers to them end there. With a count of 0 the result must not be dereferenced.
    static void* Resize(void* list, size_t count) {
        List fresh(count);
        static_cast<List*>(list)->swap(fresh);
        return static_cast<List*>(list)->data();
    }
    static constexpr Kind value{.form = Kind::List,
                                .size = sizeof(List),
                                .item = &kind<T>,
                                .items = Items,
                                .resize = Resize,
                                .take = TakeOut<List>};
};

// An optional, or a unique_ptr to a plain record.
template <class Maybe, class T>
struct MaybeKind {
    static Kind::Items Items(const void* maybe) {
        auto& value = *static_cast<const Maybe*>(maybe);
        return {value ? &*value : nullptr, value ? 1u : 0u};
    }
    // Resets first, so that a field the new text leaves out doesn't keep its old value. Any count
    // above 0 makes just one item: 3 gives the same as 1, so the caller has to refuse longer
    // lists.
    static void* Resize(void* maybe, size_t count) {
        auto& value = *static_cast<Maybe*>(maybe);
        value.reset();
        if (!count) return nullptr;
        if constexpr (std::is_same_v<Maybe, std::optional<T>>)
            value.emplace();
        else
            value = std::make_unique<T>();
        return &*value;
    }
    static constexpr Kind value{.form = Kind::Maybe,
                                .size = sizeof(Maybe),
                                .item = &kind<T>,
                                .items = Items,
                                .resize = Resize,
                                .take = TakeOut<Maybe>};
};
template <class T>
struct KindOf<std::optional<T>> : MaybeKind<std::optional<T>, T> {};
// More constrained than the general unique_ptr further down, so it is chosen for plain records:
// these are read and written in place as Maybe, while other classes are handled as Owned objects.
template <PlainRecord T>
struct KindOf<std::unique_ptr<T>> : MaybeKind<std::unique_ptr<T>, T> {};

template <class K, class T>
struct KindOf<std::map<K, T>> {
    using Table = std::map<K, T>;
    // A missing key gets a default item; a key that is there already gives its present item, so a
    // repeated key adds nothing. Map nodes don't move, so the pointer stays good while further
    // entries are added.
    static void* Entry(void* table, const void* key) {
        return &(*static_cast<Table*>(table))[*static_cast<const K*>(key)];
    }
    static void Clear(void* table) { static_cast<Table*>(table)->clear(); }
    static void Each(const void* table, Kind::Visit visit, void* context) {
        for (auto& [key, item] : *static_cast<const Table*>(table)) visit(context, &key, &item);
    }
    static constexpr Kind value{.form = Kind::Table,
                                .size = sizeof(Table),
                                .item = &kind<T>,
                                .key = &kind<K>,
                                .entry = Entry,
                                .clear = Clear,
                                .each = Each,
                                .take = TakeOut<Table>};
};

template <class T>
struct KindOf<std::set<T>> {
    using Set = std::set<T>;
    // Items of a set can't be changed once inside, so the item must be complete before this call,
    // and null says there is nothing left to fill. A duplicate is dropped.
    static void* Entry(void* set, const void* item) {
        static_cast<Set*>(set)->insert(*static_cast<const T*>(item));
        return nullptr;
    }
    static void Clear(void* set) { static_cast<Set*>(set)->clear(); }
    static void Each(const void* set, Kind::Visit visit, void* context) {
        // The item goes in the key's place, with null as the item; Writer::WriteSet counts on
        // this.
        for (auto& item : *static_cast<const Set*>(set)) visit(context, &item, nullptr);
    }
    static constexpr Kind value{
        .form = Kind::Set, .size = sizeof(Set), .key = &kind<T>, .entry = Entry, .clear = Clear, .each = Each};
};

// ---- pointers to objects

// False when the object is no T. An absent object fits everywhere.
template <class T, class Store>
bool StoreAs(Object* object, Store store) {
    // The cast gives null both for an absent object and for one of another class, so the object
    // itself must be tested too. Only the second case is refused; an absent object stores null and
    // so clears the pointer.
    T* wanted = dynamic_cast<T*>(object);
    if (object && !wanted) return false;
    store(wanted);
    return true;
}

template <class T>
struct KindOf<Ref<T>> {
    static const Object* Get(const void* ref) {
        T* object = static_cast<const Ref<T>*>(ref)->Get();
        if constexpr (std::is_base_of_v<Object, T>)
            return object;
        else
            return dynamic_cast<const Object*>(object);  // T is an interface
    }
    static bool Set(void* ref, Object* object, const std::shared_ptr<const void>&) {
        return StoreAs<T>(object, [&](T* wanted) { *static_cast<Ref<T>*>(ref) = wanted; });
    }
    static constexpr Kind value{
        .form = Kind::Reference, .size = sizeof(Ref<T>), .get = Get, .set = Set, .typeName = TypeName<T>};
};

template <class T>
struct KindOf<std::shared_ptr<const T>> {
    static const Object* Get(const void* asset) { return static_cast<const Asset<T>*>(asset)->get(); }
    // The new pointer shares the owner's count but points at the wanted object, which can be a
    // part of what the owner holds. It keeps the whole owner alive and never deletes the object on
    // its own.
    static bool Set(void* asset, Object* object, const std::shared_ptr<const void>& owner) {
        return StoreAs<T>(object, [&](T* wanted) { *static_cast<Asset<T>*>(asset) = Asset<T>(owner, wanted); });
    }
    static constexpr Kind value{.form = Kind::Shared,
                                .size = sizeof(Asset<T>),
                                .assign = Assign<Asset<T>>,
                                .get = Get,
                                .set = Set,
                                .typeName = TypeName<T>};
};

template <class T>
struct KindOf<std::unique_ptr<T>> {
    static const Object* Get(const void* own) { return static_cast<const std::unique_ptr<T>*>(own)->get(); }
    // Takes ownership and deletes the object held before, so the new one must come from new and
    // belong to nobody else. When the result is false nothing was taken, and the object is still
    // the caller's to delete.
    static bool Set(void* own, Object* object, const std::shared_ptr<const void>&) {
        return StoreAs<T>(object, [&](T* wanted) { static_cast<std::unique_ptr<T>*>(own)->reset(wanted); });
    }
    static constexpr Kind value{.form = Kind::Owned,
                                .size = sizeof(std::unique_ptr<T>),
                                .get = Get,
                                .set = Set,
                                .typeName = TypeName<T>,
                                .take = TakeOut<std::unique_ptr<T>>};
};

template <class T>
struct KindOf<Address<T>> {
    // Only checks the class and stores nothing, as an Address holds a name and no object. Unlike
    // the other set functions it refuses an absent object, because the cast of null is null.
    static bool Fits(void*, Object* object, const std::shared_ptr<const void>&) {
        return dynamic_cast<T*>(object) != nullptr;
    }
    static constexpr Kind value{.form = Kind::Address,
                                .size = sizeof(Address<T>),
                                .assign = Assign<Address<T>>,
                                .set = Fits,
                                .typeName = TypeName<T>};
};

}  // namespace engine
