// What the build pipeline wrote about this build, if it did.
#pragma once
#include "engine/objects/fields.h"
#include "game/core/date_time.h"

namespace Halix::BuildPipeline {

struct CloudBuildInfo {
    std::string scmCommitId, scmBranch, buildNumber, buildStartTime, projectId, bundleId, engineVersion, xcodeVersion,
        cloudBuildTargetName;
    void Fields(engine::FieldList&);
};

struct HBPInfo {
    std::string gitShortHash, gitHash;  // empty: unknown
    int64_t buildTimeTs = 0;            // milliseconds since 1970, UTC
    std::string version;
    int buildNumber = 0;
    std::optional<CloudBuildInfo> cloudBuildInfo;
    void Fields(engine::FieldList&);

    Durazi::UDateTime BuildTime() const;
    void SetBuildTime(Durazi::UDateTime time);

    static constexpr const char* fileName = "hbp-info";  // in the content folder: JSON
    static const HBPInfo* GetCurrent();                  // null when there is none; read once
};

}  // namespace Halix::BuildPipeline
