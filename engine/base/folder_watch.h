// Tells whether a file below some folders was written, without looking through them: the system reports it.
#pragma once
#include <filesystem>
#include <vector>

namespace engine {

class FolderWatch {
public:
    explicit FolderWatch(std::vector<std::filesystem::path> folders);
    ~FolderWatch();
    FolderWatch(const FolderWatch&) = delete;

    bool SawChange();  // since it was last asked

private:
    void Begin(const std::filesystem::path& folder);
    void BeginAll();

    const std::vector<std::filesystem::path> folders_;
    const int file_;  // the system's events
    bool isBlind_ = false;
};

}  // namespace engine
