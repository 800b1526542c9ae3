// Where content comes from that is not on this disk yet.
#pragma once
#include <exception>
#include <memory>
#include <string>
#include <vector>

namespace Durazi {

// A running download. Whoever lets go of it ends it.
class ContentDownload {
public:
    enum class State { Running, Succeeded, Failed };
    struct Progress {
        State state = State::Running;
        uint64_t downloadedBytes = 0;
        float percentComplete = 0;  // 0 to 1
        std::string error = {};     // what is wrong, where the source knows
    };
    virtual ~ContentDownload() = default;
    virtual Progress GetProgress() = 0;
};

// The desktop brings all of its content along: by itself nothing is missing.
class ContentSource {
public:
    static ContentSource& Instance();
    static void SetInstance(std::unique_ptr<ContentSource> source);  // none: the usual one

    virtual ~ContentSource() = default;
    // Keys name groups of content, see GameConfigsManager::DependentKeys.
    virtual uint64_t GetDownloadSize(const std::vector<std::string>& keys);  // bytes that are missing
    virtual std::unique_ptr<ContentDownload> DownloadDependencies(const std::vector<std::string>& keys);
};

}  // namespace Durazi
