// What the developer's panel knows of a record: its properties, fields and methods, how they are read, written and
// called, and how each wants to be shown. A record's fields are known already; a table adds the rest:
//     template <>
//     const MemberTable& Halix::Dev::MembersOf<Camera>() {
//         static const MemberTable table =
//             MemberTable::Of<Camera>()
//                 .Property("Name", [](const Camera& c) { return c.Name(); }, DebugOrder{1})
//                 .Field("rate", DescriptionAttribute{"Pictures a second"})
//                 .Method("Restart", [](Camera& c) { c.Restart(); });
//         return table;
//     }
#pragma once
#include <functional>
#include <variant>

#include "game/core/date_time.h"

namespace Halix::Dev {

// An enumeration's value is its number, 64 bits wide.
using MemberValue = std::variant<bool, int, int64_t, float, double, std::string, Durazi::UDateTime>;

inline namespace Attributes {

template <class T>
struct ChoiceDatabase {
    std::vector<std::pair<std::string, T>> rows;
    ChoiceDatabase(std::initializer_list<std::pair<std::string, T>> choices) : rows(choices) {}
    ChoiceDatabase(std::initializer_list<const char*> names) {  // each stands for its place
        for (const char* name : names) rows.emplace_back(name, T(rows.size()));
    }
};

struct VisibilityLevelAttribute {
    int Level = 0;  // a panel leaves out members below its own level
};
struct DescriptionAttribute {
    std::string Description;  // the label, in place of the member's name
};
struct DebugOrder {
    int Order = 0;  // members that have one come first
};
struct IntChoicesAttribute {
    ChoiceDatabase<int> choiceDatabase;
};
struct StringChoicesAttribute {
    ChoiceDatabase<std::string> choiceDatabase;
};
struct SaveBeforeInvokingAttribute {};
struct AskFirstAttribute {};  // it can't be undone: its button wants a second press
struct CopyableTextAreaAttribute {
    static constexpr float PerRowHeight = 16, RowHeightOffset = 14;
    int Rows = 1;
};
struct DebugContentWidthAttribute {
    float ContentWidth = 0;
};
struct DateTimeTicksAttribute {};  // the number is a moment: ticks of 100 ns since 1 January of year 1

}  // namespace Attributes

using Attribute = std::variant<VisibilityLevelAttribute, DescriptionAttribute, DebugOrder, IntChoicesAttribute,
                               StringChoicesAttribute, SaveBeforeInvokingAttribute, CopyableTextAreaAttribute,
                               DebugContentWidthAttribute, DateTimeTicksAttribute, AskFirstAttribute>;

struct Member {
    enum class Sort { Property, Field, Method };

    std::string name;
    Sort sort;
    std::vector<Attribute> attributes;

    const engine::Kind* type = nullptr;  // of its value; a method has none
    std::function<MemberValue(const void* object)> read = {};
    std::function<void(void* object, const MemberValue& value)> write = {};  // none: it can only be read

    std::vector<const engine::Kind*> parameters = {};
    std::function<void(void* object, const std::vector<MemberValue>& arguments)> invoke = {};  // of a method only

    template <class A>
    const A* Get() const {
        for (auto& attribute : attributes)
            if (auto* wanted = std::get_if<A>(&attribute)) return wanted;
        return nullptr;
    }
    std::string Label() const;
};

// "use234For2P" reads "Use 234 For 2 P".
std::string GetUserFriendlyName(std::string_view memberName);

// The types that buttons can ask for.
template <class T>
concept Argument = std::same_as<T, bool> || std::same_as<T, int> || std::same_as<T, float> || std::same_as<T, double> ||
                   std::same_as<T, std::string>;

class MemberTable {
public:
    template <class T>
    static MemberTable Of() {
        if constexpr (engine::PlainRecord<T>) return MemberTable(engine::FieldsOf<T>());
        return MemberTable();
    }

    template <class Read, class... A>
    MemberTable&& Property(std::string name, Read read, A... attributes) && {
        return AddProperty(std::move(name), std::function(std::move(read)), nullptr, {attributes...});
    }
    template <class Read, class Write>
    MemberTable&& WritableProperty(std::string name, Read read, Write write) && {
        return AddProperty(std::move(name), std::function(std::move(read)), std::function(std::move(write)), {});
    }
    template <class... A>
    MemberTable&& Field(std::string_view name, A... attributes) && {  // how one of its fields is shown
        Find(name).attributes = {attributes...};
        return std::move(*this);
    }
    template <class Run, class... A>
    MemberTable&& Method(std::string name, Run run, A... attributes) && {
        return AddMethod(std::move(name), std::function(std::move(run)), {attributes...});
    }

    // Those from a level on, as a page lists them: first what has an order, then properties, fields and methods, each
    // as they were declared.
    std::vector<const Member*> Sorted(int minVisibilityLevel) const;

private:
    MemberTable() = default;
    explicit MemberTable(const engine::FieldList& fields);
    Member& Find(std::string_view name);

    template <class R, class T>
    MemberTable&& AddProperty(std::string name, std::function<R(const T&)> read,
                              std::type_identity_t<std::function<void(T&, R)>> write,
                              std::vector<Attribute> attributes) {
        Member member{.name = std::move(name),
                      .sort = Member::Sort::Property,
                      .attributes = std::move(attributes),
                      .type = &engine::kind<R>};
        member.read = [read](const void* object) -> MemberValue { return read(*static_cast<const T*>(object)); };
        if (write)
            member.write = [write](void* object, const MemberValue& value) {
                write(*static_cast<T*>(object), std::get<R>(value));
            };
        members_.push_back(std::move(member));
        return std::move(*this);
    }
    template <class T, Argument... Arguments>
        requires(sizeof...(Arguments) <= 3)
    MemberTable&& AddMethod(std::string name, std::function<void(T&, Arguments...)> run,
                            std::vector<Attribute> attributes) {
        Member member{.name = std::move(name), .sort = Member::Sort::Method, .attributes = std::move(attributes)};
        member.parameters = {&engine::kind<Arguments>...};
        member.invoke = [run](void* object, const std::vector<MemberValue>& arguments) {
            [&]<size_t... I>(std::index_sequence<I...>) {
                run(*static_cast<T*>(object), std::get<Arguments>(arguments.at(I))...);
            }(std::index_sequence_for<Arguments...>());
        };
        members_.push_back(std::move(member));
        return std::move(*this);
    }

    std::vector<Member> members_;
};

template <class T>
const MemberTable& MembersOf();

}  // namespace Halix::Dev
