#include "game/devtools/switches/members.h"

namespace Halix::Dev {

using engine::Kind;

// ---- names

std::string Member::Label() const {
    const auto* description = Get<DescriptionAttribute>();
    return description ? description->Description : GetUserFriendlyName(name);
}

enum class CharacterClass { Unknown, LowerCase, UpperCase, Number };
static CharacterClass ClassOf(char letter) {
    if (letter >= 'a' && letter <= 'z') return CharacterClass::LowerCase;
    if (letter >= 'A' && letter <= 'Z') return CharacterClass::UpperCase;
    return letter >= '0' && letter <= '9' ? CharacterClass::Number : CharacterClass::Unknown;
}
std::string GetUserFriendlyName(std::string_view memberName) {
    std::string name;
    CharacterClass expected{};
    for (const char letter : memberName) {
        const CharacterClass found = ClassOf(letter);
        if (name.empty()) {
            name += char(std::toupper(letter));
        } else {
            if (found != expected) name += ' ';
            name += letter;
        }
        // After a capital its word goes on.
        expected = found == CharacterClass::UpperCase ? CharacterClass::LowerCase : found;
    }
    return name;
}

// ---- the record's own fields

template <class T>
static void ReadAndWrite(Member& member, int32_t offset) {
    member.read = [offset](const void* object) -> MemberValue {
        return *reinterpret_cast<const T*>(static_cast<const char*>(object) + offset);
    };
    member.write = [offset](void* object, const MemberValue& value) {
        *reinterpret_cast<T*>(static_cast<char*>(object) + offset) = std::get<T>(value);
    };
}
static void ReadAndWriteChoice(Member& member, int32_t offset) {
    member.read = [offset, type = member.type](const void* object) -> MemberValue {
        return int64_t(engine::GetInteger(static_cast<const char*>(object) + offset, *type));
    };
    member.write = [offset, type = member.type](void* object, const MemberValue& value) {
        engine::SetInteger(static_cast<char*>(object) + offset, *type, std::get<int64_t>(value));
    };
}

MemberTable::MemberTable(const engine::FieldList& fields) {
    const std::pair<const Kind*, void (*)(Member&, int32_t)> plain[] = {
        {&engine::kind<bool>, ReadAndWrite<bool>},
        {&engine::kind<int>, ReadAndWrite<int>},
        {&engine::kind<int64_t>, ReadAndWrite<int64_t>},
        {&engine::kind<float>, ReadAndWrite<float>},
        {&engine::kind<double>, ReadAndWrite<double>},
        {&engine::kind<std::string>, ReadAndWrite<std::string>},
        {&engine::kind<Durazi::UDateTime>, ReadAndWrite<Durazi::UDateTime>},
    };
    for (const engine::Field& field : fields.all) {
        Member member{
            .name = std::string(field.name), .sort = Member::Sort::Field, .attributes = {}, .type = field.kind};
        if (field.kind->form == Kind::Choice) ReadAndWriteChoice(member, field.offset);
        for (auto& [type, readAndWrite] : plain)
            if (type == field.kind) readAndWrite(member, field.offset);
        if (member.read) members_.push_back(std::move(member));  // the panel has no control for others
    }
}

Member& MemberTable::Find(std::string_view name) {
    const auto found = std::ranges::find(members_, name, &Member::name);
    if (found == members_.end()) throw std::invalid_argument("there is no field " + std::string(name));
    return *found;
}

std::vector<const Member*> MemberTable::Sorted(int minVisibilityLevel) const {
    std::vector<const Member*> sorted;
    for (const Member& member : members_) {
        const auto* level = member.Get<VisibilityLevelAttribute>();
        if ((level ? level->Level : 0) >= minVisibilityLevel) sorted.push_back(&member);
    }
    std::ranges::stable_sort(sorted, {}, [](const Member* member) {
        const auto* order = member->Get<DebugOrder>();
        return std::tuple(order ? order->Order : std::numeric_limits<int>::max(), member->sort);
    });
    return sorted;
}

}  // namespace Halix::Dev
