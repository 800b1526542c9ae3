// What the engine must know of one C++ type to read, write, copy and check its values.
#pragma once
#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "engine/objects/enum_names.h"

namespace engine {

class FieldList;
class Object;
class Reader;
struct Value;

// Only a few small functions exist for each type; the work itself is written once, in reader.cpp, copy.cpp and
// json.cpp. Every form uses some of the members.
struct Kind {
    enum Form : uint8_t {
        Flag,
        Integer,
        Real,
        Text,
        Choice,     // an enumeration
        Record,     // a struct with fields
        List,       // a vector
        Set,        // of texts, numbers or choices
        Maybe,      // a list of one item at most
        Table,      // a map; its keys are like a set's items
        Reference,  // Ref
        Shared,     // Asset
        Owned,      // unique_ptr to an object of any class
        Address,    // names a file
        Word        // a type with a text form of its own
    };
    struct Items {
        const void* first;
        size_t count;
    };
    using Visit = void (*)(void* context, const void* key, const void* item);

    Form form;
    bool isSigned = false;
    uint32_t size = 0;

    const Kind* item = nullptr;                        // List, Maybe, Table
    const Kind* key = nullptr;                         // Set, Table
    const EnumTable& (*choices)() = nullptr;           // Choice
    const FieldList& (*fields)() = nullptr;            // Record
    void (*loaded)(void* record) = nullptr;            // Record: told after its fields were read; may throw
    Items (*items)(const void*) = nullptr;             // List, Maybe
    void* (*resize)(void*, size_t) = nullptr;          // List, Maybe: clears, then gives the first new item
    void* (*entry)(void*, const void* key) = nullptr;  // Set, Table: finds or adds; gives a table's item, if any
    void (*reject)(std::string_view key, std::string_view value) = nullptr;  // Table: told of keys it has no place for
    void (*clear)(void*) = nullptr;                                          // Set, Table
    void (*each)(const void*, Visit, void* context) = nullptr;               // Set, Table
    void (*assign)(void*, const void*) = nullptr;                            // Shared, Address, Word
    const Object* (*get)(const void*) = nullptr;                             // Reference, Shared, Owned
    bool (*set)(void*, Object*, const std::shared_ptr<const void>& owner) = nullptr;  // false: not of this type
    std::string_view (*typeName)() = nullptr;                                         // for messages
    bool (*fromWord)(void*, std::string_view) = nullptr;  // Word, a Record that can be one word: false when it is none
    std::string (*toWord)(const void*) = nullptr;         // Word
    std::vector<std::string_view> (*words)() = nullptr;   // Word, Text: all that there are, if they are few
    void (*fromList)(void*, Reader&, const Value&) = nullptr;  // a Record that designers may write as a list
    // Moves the value out, so that who is inside or points there isn't harmed.
    std::shared_ptr<void> (*take)(void*) = nullptr;
};

// KindOf<T>::value describes T. Specialise it to teach the engine another type.
template <class T>
struct KindOf;
template <class T>
inline constexpr Kind kind = KindOf<T>::value;

// The numbers of Integer and Choice. Storing gives false when the number is out of range, and changes nothing then.
long long GetInteger(const void* from, const Kind&);
bool SetInteger(void* to, const Kind&, long long number);

std::string_view TypeNameIn(std::string_view signature);
template <class T>
std::string_view TypeName() {  // without namespaces
    return TypeNameIn(__PRETTY_FUNCTION__);
}

}  // namespace engine
