#include "engine/objects/reader.h"

#include <algorithm>
#include <charconv>
#include <climits>
#include <cmath>

namespace engine {

template <class Number>
static bool Parse(std::string_view text, Number& number) {
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size();
}

// How many letters must be changed, added or removed to make one word of the other.
static size_t Distance(std::string_view a, std::string_view b) {
    std::vector<size_t> row(b.size() + 1);
    for (size_t j = 0; j <= b.size(); ++j) row[j] = j;
    for (size_t i = 1; i <= a.size(); ++i) {
        size_t diagonal = std::exchange(row[0], i);
        for (size_t j = 1; j <= b.size(); ++j) {
            size_t changed = diagonal + (tolower(a[i - 1]) != tolower(b[j - 1]));
            diagonal = std::exchange(row[j], std::min({row[j] + 1, row[j - 1] + 1, changed}));
        }
    }
    return row.back();
}

std::string Nearest(std::string_view word, const std::vector<std::string_view>& names) {
    size_t best = word.size() / 2 + 1;
    std::string_view found;
    for (auto name : names)
        if (size_t distance = Distance(word, name); distance < best) {
            best = distance;
            found = name;
        }
    return found.empty() ? "" : " (did you mean " + std::string(found) + "?)";
}

void Reader::Keep(void* value, const Kind& kind) {
    if (kept && kind.take) kept->push_back(kind.take(value));
}
void Reader::ReportWrong(const Value& value, const std::string& expected) {
    std::string where = value.key.empty() ? "" : value.key + ": ";
    std::string found = value.text.empty() ? "" : ", found '" + value.text + "'";
    Report(value.line, where + "expected " + expected + found);
}

// How a record is written: a place or a size as its numbers, a colour in digits.
static std::string SampleOf(const FieldList& fields, const Value& from, bool isDesigner) {
    if (isDesigner && from.text.starts_with('#')) return "a colour of 6 or 8 digits, such as #FFD95A";
    std::string numbers;
    for (auto& field : fields.all)
        if (field.kind->form == Kind::Real) numbers += (numbers.empty() ? "" : " ") + std::string(field.name);
    if (isDesigner && numbers.size() + 1 == 2 * fields.all.size()) return "[" + numbers + "]";
    return fields.all.empty() ? "{ }" : "{ " + std::string(fields.all[0].name) + ": ... }";
}

void Reader::ReadFields(void* to, const FieldList& fields, const Value& from, std::string_view className) {
    if (from.form == Value::Null) return;
    if (from.form == Value::List && rules_ == Rules::Designer) return ReadInOrder(to, fields, from);
    if (from.form != Value::Object) return ReportWrong(from, SampleOf(fields, from, rules_ == Rules::Designer));
    for (auto& member : from.items) {
        if (auto* field = fields.Find(member.key)) {
            if (rules_ == Rules::Designer && from.Find(member.key) != &member)
                Report(member.line, "'" + member.key + "' is written twice");
            Read(field->In(to), *field->kind, member);
            continue;
        }
        std::vector<std::string_view> names;
        if (rules_ == Rules::Designer)
            for (auto& field : fields.all) names.push_back(field.name);
        ReportUnknown(member, className, Nearest(member.key, names));
    }
}
// [0 20 0]
void Reader::ReadInOrder(void* to, const FieldList& fields, const Value& from) {
    if (from.items.size() > fields.all.size()) return Report(from.line, "too many values");
    for (size_t i = 0; i < from.items.size(); ++i) Read(fields.all[i].In(to), *fields.all[i].kind, from.items[i]);
}

void Reader::Read(void* to, const Kind& kind, const Value& from) {
    if (from.form == Value::Null) return ReadNull(to, kind, from);
    switch (kind.form) {
        case Kind::Flag:
            return ReadFlag(to, from);
        case Kind::Integer:
            ReadInteger(to, kind, from);
            return;
        case Kind::Real:
            return ReadReal(to, kind, from);
        case Kind::Text:
            return ReadText(to, kind, from);
        case Kind::Choice:
            ReadChoice(to, kind, from);
            return;
        case Kind::Record:
            if (kind.fromWord && from.form == Value::Word && kind.fromWord(to, from.text)) return;
            return ReadRecord(to, kind, from);
        case Kind::List:
            return ReadList(to, kind, from);
        case Kind::Set:
            return ReadSet(to, kind, from);
        case Kind::Table:
            return ReadTable(to, kind, from);
        case Kind::Maybe:
            return Read(kind.resize(to, 1), *kind.item, from);
        case Kind::Word:
            return ReadWord(to, kind, from);
        case Kind::Reference:
        case Kind::Shared:
        case Kind::Owned:
        case Kind::Address:
            return ReadObject(to, kind, from);
    }
}

void Reader::ReadNull(void* to, const Kind& kind, const Value& from) {
    switch (kind.form) {
        case Kind::List:
        case Kind::Maybe:
            Keep(to, kind);
            kind.resize(to, 0);
            return;
        case Kind::Set:
        case Kind::Table:
            return kind.clear(to);
        case Kind::Reference:
        case Kind::Shared:
        case Kind::Owned:
            kind.set(to, nullptr, nullptr);
            return;
        case Kind::Text:
            Keep(to, kind);
            static_cast<std::string*>(to)->clear();
            return;
        default:
            if (rules_ == Rules::Designer) ReportWrong(from, "a value, not null");
    }
}

void Reader::ReadFlag(void* to, const Value& from) {
    if (from.form != Value::Word || (from.text != "true" && from.text != "false"))
        return ReportWrong(from, "true or false");
    *static_cast<bool*>(to) = from.text == "true";
}

bool Reader::ReadInteger(void* to, const Kind& kind, const Value& from) {
    long long number = 0;
    uint64_t large = 0;
    double real = 0;
    if (from.form != Value::Word) {
        ReportWrong(from, "a whole number");
        return false;
    }
    if (!kind.isSigned && kind.size == 8 && Parse(from.text, large)) {
        *static_cast<uint64_t*>(to) = large;
        return true;
    }
    if (!Parse(from.text, number)) {  // 12.0 and 1e3 are whole numbers too
        if (!Parse(from.text, real) || real != std::floor(real)) {
            ReportWrong(from, "a whole number");
            return false;
        }
        number = std::abs(real) < 9e15 ? (long long)real : LLONG_MAX;
    }
    bool fits = (kind.isSigned || number >= 0) && number != LLONG_MAX && SetInteger(to, kind, number);
    if (!fits) Report(from.line, from.text + " is out of range");
    return fits;
}

void Reader::ReadReal(void* to, const Kind& kind, const Value& from) {
    double number = 0;
    if (from.form != Value::Word || !Parse(from.text, number)) return ReportWrong(from, "a number");
    if (kind.size == sizeof(float))
        *static_cast<float*>(to) = float(number);
    else
        *static_cast<double*>(to) = number;
}

// Some texts are names out of a few: then their kind has `words`.
bool Reader::IsName(const Kind& kind, const Value& from) {
    if (!kind.words || rules_ == Rules::Json) return true;
    const auto names = kind.words();
    if (std::ranges::count(names, from.text)) return true;
    ReportWrong(from, std::string(kind.typeName()) + Nearest(from.text, names));
    return false;
}

void Reader::ReadText(void* to, const Kind& kind, const Value& from) {
    bool isText = from.form == Value::Text || (from.form == Value::Word && rules_ == Rules::Designer);
    if (!isText) return ReportWrong(from, "a text");
    if (!IsName(kind, from)) return;
    Keep(to, kind);
    *static_cast<std::string*>(to) = from.text;
}

void Reader::ReadWord(void* to, const Kind& kind, const Value& from) {
    bool isText = from.form == Value::Text || (from.form == Value::Word && rules_ == Rules::Designer);
    if (isText && kind.fromWord(to, from.text)) return;
    ReportWrong(from, std::string(kind.typeName()) + (kind.words ? Nearest(from.text, kind.words()) : ""));
}

bool Reader::ReadChoice(void* to, const Kind& kind, const Value& from) {
    const std::string& text = from.text;
    long long number = 0;
    if (Parse(text, number)) {
        if (SetInteger(to, kind, number)) return true;
        Report(from.line, text + " is out of range");
        return false;
    }
    std::vector<std::string_view> names;
    for (auto& choice : kind.choices()) {
        if (choice.name == text && rules_ == Rules::Designer) return SetInteger(to, kind, choice.value);
        names.push_back(choice.name);
    }
    if (rules_ == Rules::Designer) {
        std::string hint = Nearest(text, names);
        if (hint.empty())
            for (auto name : names) hint += (hint.empty() ? ": " : ", ") + std::string(name);
        Report(from.line, "'" + text + "' is none of the choices" + hint);
    } else {
        ReportWrong(from, "the number of a choice");
    }
    return false;
}

void Reader::ReadRecord(void* to, const Kind& kind, const Value& from) {
    if (kind.fromList && from.form == Value::List && rules_ == Rules::Designer)
        kind.fromList(to, *this, from);
    else
        ReadFields(to, kind.fields(), from, "the record");
    if (!kind.loaded) return;
    try {
        kind.loaded(to);
    } catch (const ParseError&) {
        throw;
    } catch (const std::exception& error) {
        Report(from.line, error.what());
    }
}

void Reader::ReadList(void* to, const Kind& kind, const Value& from) {
    if (from.form != Value::List) return ReportWrong(from, "a list [ ... ]");
    Keep(to, kind);
    char* item = static_cast<char*>(kind.resize(to, from.items.size()));
    for (auto& value : from.items) {
        Read(item, *kind.item, value);
        item += kind.item->size;
    }
}

void Reader::ReadSet(void* to, const Kind& kind, const Value& from) {
    if (from.form != Value::List) return ReportWrong(from, "a list [ ... ]");
    kind.clear(to);
    for (auto& value : from.items) ReadEntry(to, kind, value, value.text);
}

// In designer files a table behaves like a record: what a copy does not mention stays as the template has it.
void Reader::ReadTable(void* to, const Kind& kind, const Value& from) {
    if (from.form != Value::Object) return ReportWrong(from, "{ name: value ... }");
    if (rules_ == Rules::Json) kind.clear(to);
    for (auto& member : from.items) {
        bool again = from.Find(member.key) != &member;
        if (again && rules_ == Rules::Designer) Report(member.line, "'" + member.key + "' is written twice");
        if (again && kind.reject)
            kind.reject(member.key, member.text);
        else if (void* item = ReadEntry(to, kind, member, member.key))
            Read(item, *kind.item, member);
    }
}

// The table's item for the key, which is a text, a number or a choice; null when the key is wrong.
void* Reader::ReadEntry(void* collection, const Kind& kind, const Value& from, const std::string& key) {
    Value word{Value::Word, from.line, {}, key, {}};
    if (kind.key->form == Kind::Text) return IsName(*kind.key, word) ? kind.entry(collection, &key) : nullptr;
    int64_t number = 0;
    bool good =
        kind.key->form == Kind::Choice ? ReadChoice(&number, *kind.key, word) : ReadInteger(&number, *kind.key, word);
    if (!good) return nullptr;
    void* item = kind.entry(collection, &number);
    if (!item && kind.reject) kind.reject(key, from.text);
    return item;
}

}  // namespace engine
