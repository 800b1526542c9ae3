#include "engine/base/log.h"

#include <cstdio>
#include <mutex>

namespace engine {

static std::mutex lock;
static std::vector<LogLine>* captured;

void WriteLog(LogLevel level, std::string text) {
    std::lock_guard guard(lock);
    if (captured) return captured->push_back({level, std::move(text)});
    static constexpr const char* marks[] = {"", "warning: ", "error: "};
    std::fprintf(stderr, "%s%s\n", marks[int(level)], text.c_str());
}

LogCapture::LogCapture() {
    std::lock_guard guard(lock);
    captured = new std::vector<LogLine>;
}
LogCapture::~LogCapture() {
    std::lock_guard guard(lock);
    delete captured;
    captured = nullptr;
}
std::vector<LogLine> LogCapture::Lines() const {
    std::lock_guard guard(lock);
    return *captured;
}
std::vector<std::string> LogCapture::Texts() const {
    std::vector<std::string> texts;
    for (auto& line : Lines()) texts.push_back(line.text);
    return texts;
}
void LogCapture::Clear() {
    std::lock_guard guard(lock);
    captured->clear();
}

}  // namespace engine
