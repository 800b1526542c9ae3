#include "game/content/content_source.h"

namespace Durazi {

static std::unique_ptr<ContentSource>& TheSource() {
    static auto source = std::make_unique<ContentSource>();
    return source;
}
ContentSource& ContentSource::Instance() {
    return *TheSource();
}
void ContentSource::SetInstance(std::unique_ptr<ContentSource> source) {
    TheSource() = source ? std::move(source) : std::make_unique<ContentSource>();
}

uint64_t ContentSource::GetDownloadSize(const std::vector<std::string>&) {
    return 0;
}
std::unique_ptr<ContentDownload> ContentSource::DownloadDependencies(const std::vector<std::string>&) {
    struct NothingToDo final : ContentDownload {
        Progress GetProgress() override { return {.state = State::Succeeded, .percentComplete = 1}; }
    };
    return std::make_unique<NothingToDo>();
}

}  // namespace Durazi
