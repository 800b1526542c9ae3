#include "engine/objects/data_text.h"

#include <algorithm>
#include <bit>

namespace engine {
namespace {

void AppendUtf8(std::string& text, unsigned code) {
    auto rest = [&](int shift) { text += char(0x80 | (code >> shift & 63)); };
    if (code < 0x80) {
        text += char(code);
    } else if (code < 0x800) {
        text += char(0xC0 | code >> 6);
        rest(0);
    } else if (code < 0x10000) {
        text += char(0xE0 | code >> 12);
        rest(6), rest(0);
    } else {
        text += char(0xF0 | code >> 18);
        rest(12), rest(6), rest(0);
    }
}

class Parser {
public:
    explicit Parser(std::string_view text) : text_(text) {}

    Value ReadFile() {
        if (text_.starts_with("\uFEFF")) Fail("an invisible byte order mark begins the file: save it without one");
        CheckEncoding();
        SkipSpace();
        Value file;
        if (Peek() == '{' || Peek() == '[') {
            file = ReadValue(0);
        } else {
            file.form = Value::Object;
            file.line = line_;
            ReadMembers(file, 0, '\0');
        }
        SkipSpace();
        if (!AtEnd()) Fail("text after the end of the data");
        return file;
    }

private:
    static constexpr int deepest = 100;

    [[noreturn]] void Fail(const std::string& message) const { throw ParseError(line_, message); }
    bool AtEnd() const { return at_ >= text_.size(); }
    char Peek() const { return AtEnd() ? '\0' : text_[at_]; }

    // What other encodings write would be read as it stands, "Gr?? dich".
    void CheckEncoding() const {
        int line = 1, missing = 0;  // bytes of the character
        for (const char c : text_) {
            // Beyond ASCII, a character begins with as many ones as it has bytes. The others begin with a single one.
            const int ones = std::countl_one((unsigned char)c);
            if ((ones == 1) != (missing > 0) || ones > 4) throw ParseError(line, "this isn't written in UTF-8");
            missing = ones == 1 ? missing - 1 : std::max(ones - 1, 0);
            line += c == '\n';
        }
    }

    void SkipSpace() {
        for (; !AtEnd(); ++at_) {
            char c = Peek();
            if (c == '\n')
                ++line_;
            else if (text_.substr(at_, 2) == "//")
                at_ = std::min(text_.find('\n', at_), text_.size()) - 1;
            else if (c != ' ' && c != '\t' && c != '\r' && c != ',')
                return;
        }
    }

    Value ReadValue(int depth) {
        if (depth > deepest) Fail("nested too deeply");
        Value value;
        value.line = line_;
        switch (Peek()) {
            case '{':
                ++at_;
                value.form = Value::Object;
                ReadMembers(value, depth, '}');
                ++at_;
                break;
            case '[':
                ++at_;
                value.form = Value::List;
                ReadItems(value, depth);
                ++at_;
                break;
            case '"':
                value.form = Value::Text;
                value.text = ReadQuoted();
                break;
            default:
                value.text = ReadWord();
                value.form = value.text == "null" ? Value::Null : Value::Word;
        }
        return value;
    }

    void ReadItems(Value& list, int depth) {
        for (SkipSpace(); Peek() != ']'; SkipSpace()) {
            if (AtEnd()) throw ParseError(list.line, "'[' is never closed");
            list.items.push_back(ReadValue(depth + 1));
        }
    }

    void ReadMembers(Value& object, int depth, char end) {
        for (SkipSpace(); !(end ? Peek() == end : AtEnd()); SkipSpace()) {
            if (AtEnd()) throw ParseError(object.line, "'{' is never closed");
            int line = line_;
            std::string key = ReadKey();
            Value value = ReadValue(depth + 1);
            value.line = line;
            value.key = std::move(key);
            object.items.push_back(std::move(value));
        }
    }

    // "size:" or, with several words and without a colon, "node title {". Stops at the value.
    std::string ReadKey() {
        int line = line_;
        std::string key = ReadWordOrQuoted();
        for (SkipSpace(); Peek() != ':' && Peek() != '{'; SkipSpace()) {
            if (line_ != line || AtEnd()) throw ParseError(line, "'" + key + "' has no value");
            key += ' ' + ReadWordOrQuoted();
        }
        if (Peek() == ':') ++at_;
        SkipSpace();
        return key;
    }

    std::string ReadWordOrQuoted() { return Peek() == '"' ? ReadQuoted() : ReadWord(); }

    std::string ReadWord() {
        size_t end = std::min(text_.find_first_of(" \t\r\n,:{}[]\"", at_), text_.size());
        if (end == at_) Fail(AtEnd() ? "the text ends too early" : std::string("unexpected '") + Peek() + "'");
        std::string word(text_.substr(at_, end - at_));
        at_ = end;
        return word;
    }

    std::string ReadQuoted() {
        std::string text;
        for (++at_; Peek() != '"'; ++at_) {
            if (AtEnd() || Peek() == '\n') Fail("closing quote is missing");
            if (Peek() == '\\')
                ReadEscape(text);
            else
                text += Peek();
        }
        ++at_;
        return text;
    }

    // From the backslash to the last character of the escape.
    void ReadEscape(std::string& text) {
        static constexpr std::string_view letters = "ntrbf", meanings = "\n\t\r\b\f";
        char c = (++at_, Peek());
        if (AtEnd()) Fail("closing quote is missing");
        if (c == 'u')
            AppendUtf8(text, ReadUnicode());
        else if (size_t i = letters.find(c); i != letters.npos)
            text += meanings[i];
        else
            text += c;
    }
    unsigned ReadUnicode() {
        unsigned code = ReadHex();
        if (code < 0xD800 || code > 0xDFFF) return code;
        // Characters beyond 16 bits are written as two halves.
        if (code > 0xDBFF || text_.substr(at_ + 1, 2) != "\\u") Fail("\\u names half a character");
        at_ += 2;
        unsigned low = ReadHex();
        if (low < 0xDC00 || low > 0xDFFF) Fail("\\u names half a character");
        return 0x10000 + ((code - 0xD800) << 10) + (low - 0xDC00);
    }
    unsigned ReadHex() {  // of the four digits behind the u
        static constexpr std::string_view digits = "0123456789abcdef0123456789ABCDEF";
        unsigned code = 0;
        for (int i = 0; i < 4; ++i) {
            size_t digit = digits.find((++at_, Peek()));
            if (AtEnd() || digit == digits.npos) Fail("\\u needs four hexadecimal digits");
            code = code * 16 + unsigned(digit % 16);
        }
        return code;
    }

    std::string_view text_;
    size_t at_ = 0;
    int line_ = 1;
};

}  // namespace

Value ParseData(std::string_view text) {
    return Parser(text).ReadFile();
}

}  // namespace engine
