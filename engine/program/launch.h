// Options of the command line. Whoever needs one declares it in its own source file; main never changes:
//     static engine::LaunchOption film("--film", "FILE", "plays camera pictures from a file");
//     if (film) Open(film.Text());
#pragma once
#include <string>
#include <vector>

namespace engine {

class LaunchOption {
public:
    // `value` names what must follow the option; null: nothing does. `help` says what the option does. `check` throws
    // when it is given a wrong value, with a text for the player.
    LaunchOption(const char* name, const char* value, const char* help,
                 void (*check)(const std::string& value) = nullptr);
    ~LaunchOption();
    LaunchOption(const LaunchOption&) = delete;

    explicit operator bool() const { return isSet_; }
    std::string Text() const { return values_.empty() ? "" : values_.back(); }
    double Number() const;                                              // 0 when it isn't set
    const std::vector<std::string>& Values() const { return values_; }  // of an option that was given several times

private:
    friend std::string ReadLaunchOptions(int count, const char* const* words);
    friend std::string LaunchHelp();
    const char *name_, *value_, *help_;
    void (*check_)(const std::string&);
    bool isSet_ = false;
    std::vector<std::string> values_;
};

void CheckAboveZero(const std::string& value);  // for an option that needs such a number

// Sets all options from main's arguments. Returns what is wrong with them, or nothing.
std::string ReadLaunchOptions(int count, const char* const* words);
std::string LaunchHelp();  // a line for each option

}  // namespace engine
