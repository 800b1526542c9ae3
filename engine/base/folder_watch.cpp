#include "engine/base/folder_watch.h"

#include <sys/inotify.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>

#include "engine/base/log.h"

namespace engine {

namespace fs = std::filesystem;

FolderWatch::FolderWatch(std::vector<fs::path> folders)
    : folders_(std::move(folders)), file_(inotify_init1(IN_NONBLOCK | IN_CLOEXEC)) {
    BeginAll();
}
FolderWatch::~FolderWatch() {
    if (file_ >= 0) close(file_);
}

bool FolderWatch::SawChange() {
    char events[4096];
    bool changed = false;
    while (read(file_, events, sizeof events) > 0) changed = true;
    if (changed) BeginAll();  // there may be new folders
    return changed;
}

// Harmless for folders that are watched already.
void FolderWatch::BeginAll() {
    for (auto& folder : folders_) {
        std::error_code error;
        if (!fs::is_directory(folder, error)) continue;
        Begin(folder);
        fs::recursive_directory_iterator entry(folder, fs::directory_options::skip_permission_denied, error);
        for (; entry != fs::recursive_directory_iterator(); entry.increment(error))
            if (std::error_code ignored; entry->is_directory(ignored) && !entry->is_symlink(ignored))
                Begin(entry->path());
    }
}
void FolderWatch::Begin(const fs::path& folder) {
    if (inotify_add_watch(file_, folder.c_str(), IN_CLOSE_WRITE | IN_CREATE | IN_MOVED_TO) >= 0) return;
    if (errno == EACCES || errno == ENOENT || std::exchange(isBlind_, true)) return;
    LogWarning("Changes in {0} will not be noticed: {1}.", folder.string(), std::strerror(errno));
}

}  // namespace engine
