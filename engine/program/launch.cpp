#include "engine/program/launch.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <stdexcept>

#include "engine/objects/reader.h"

namespace engine {

static std::vector<LaunchOption*>& Options() {
    static auto* options = new std::vector<LaunchOption*>;  // options are static objects of any source file
    return *options;
}

LaunchOption::LaunchOption(const char* name, const char* value, const char* help, void (*check)(const std::string&))
    : name_(name), value_(value), help_(help), check_(check) {
    Options().push_back(this);
}
LaunchOption::~LaunchOption() {
    std::erase(Options(), this);
}

// Not a number: the text is none, or says so itself.
static double NumberIn(const std::string& text) {
    char* end = nullptr;
    const double number = std::strtod(text.c_str(), &end);
    return text.empty() || *end || !std::isfinite(number) ? NAN : number;
}

double LaunchOption::Number() const {
    if (values_.empty()) return 0;
    const double number = NumberIn(Text());
    if (std::isnan(number)) throw std::runtime_error(std::string(name_) + " needs a number, not '" + Text() + "'");
    return number;
}

void CheckAboveZero(const std::string& value) {
    if (!(NumberIn(value) > 0)) throw std::invalid_argument("it needs a number above 0, not '" + value + "'");
}

std::string ReadLaunchOptions(int count, const char* const* words) {
    for (int i = 1; i < count; ++i) {
        const std::string word = words[i];
        auto found = std::ranges::find(Options(), word, &LaunchOption::name_);
        if (found == Options().end()) {
            std::vector<std::string_view> names;
            for (auto* option : Options()) names.push_back(option->name_);
            std::ranges::sort(names);
            std::string known;
            for (auto name : names) known += (known.empty() ? "" : ", ") + std::string(name);
            const std::string nearest = Nearest(word, names);
            return "there is no option " + word + (nearest.empty() ? ", but these: " + known : nearest);
        }
        LaunchOption& option = **found;
        option.isSet_ = true;
        if (!option.value_) continue;
        if (++i == count) return word + " needs " + option.value_;
        option.values_.push_back(words[i]);
        try {
            if (option.check_) option.check_(words[i]);
        } catch (const std::exception& error) {
            return word + ": " + error.what();
        }
    }
    return {};
}

std::string LaunchHelp() {
    auto sorted = Options();
    std::ranges::sort(sorted, {}, [](auto* option) { return std::string_view(option->name_); });
    std::string help;
    for (auto* option : sorted) {
        std::string line =
            std::string("  ") + option->name_ + (option->value_ ? " " : "") + (option->value_ ? option->value_ : "");
        line.resize(std::max<size_t>(line.size() + 2, 28), ' ');
        help += line + option->help_ + "\n";
    }
    return help;
}

}  // namespace engine
