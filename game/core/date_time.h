// A moment in UTC as content files write it: 2023-04-01, or "2023-04-01 18:30:00".
#pragma once
#include "engine/objects/fields.h"

namespace Durazi {

struct UDateTime {
    int64_t ticks = 0;  // of 100 ns, since 1 January of year 1

    std::string dateTime() const;             // always with the time of day
    bool SetDateTime(std::string_view text);  // false, and no change, when the text is no date
    auto operator<=>(const UDateTime&) const = default;
};

}  // namespace Durazi

template <>
struct engine::KindOf<Durazi::UDateTime> {
    using Moment = Durazi::UDateTime;
    static constexpr Kind value{
        .form = Kind::Word,
        .size = sizeof(Moment),
        .assign = [](void* to, const void* from) { *static_cast<Moment*>(to) = *static_cast<const Moment*>(from); },
        .typeName = [] { return std::string_view("a date such as 2023-04-01 or \"2023-04-01 18:30:00\""); },
        .fromWord = [](void* to, std::string_view text) { return static_cast<Moment*>(to)->SetDateTime(text); },
        .toWord = [](const void* from) { return static_cast<const Moment*>(from)->dateTime(); }};
};
