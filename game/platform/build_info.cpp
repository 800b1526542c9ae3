#include "game/platform/build_info.h"

#include "engine/async/service.h"
#include "engine/base/log.h"
#include "engine/base/storage.h"
#include "engine/objects/library.h"

namespace Halix::BuildPipeline {

void CloudBuildInfo::Fields(engine::FieldList& f) {
    FIELDS(f, scmCommitId, scmBranch, buildNumber, buildStartTime, projectId, bundleId, engineVersion, xcodeVersion,
           cloudBuildTargetName);
}
void HBPInfo::Fields(engine::FieldList& f) {
    FIELDS(f, gitShortHash, gitHash, buildTimeTs, version, buildNumber, cloudBuildInfo);
}

static constexpr int64_t ticksPerMillisecond = 10'000, epoch = 621'355'968'000'000'000;  // 1 January 1970
Durazi::UDateTime HBPInfo::BuildTime() const {
    return {epoch + buildTimeTs * ticksPerMillisecond};
}
void HBPInfo::SetBuildTime(Durazi::UDateTime time) {
    buildTimeTs = (time.ticks - epoch) / ticksPerMillisecond;
}

static std::optional<HBPInfo> Read() {
    try {
        auto text = engine::ReadWholeFile(engine::Content().PathOf(HBPInfo::fileName));
        if (!text) return {};
        engine::LogInfo("{0}: {1}", HBPInfo::fileName, *text);
        if (text->find('{') != text->npos) {
            HBPInfo info;
            engine::ReadJson(info, *text);
            return info;
        }
        engine::LogInfo("Fail to decode HBPInfo");
    } catch (const std::exception&) {
        // Readers have texts for builds that nothing is known of.
    }
    return {};
}

namespace {
struct Current {
    std::optional<HBPInfo> info = Read();
};
}  // namespace
const HBPInfo* HBPInfo::GetCurrent() {
    auto& current = engine::Service<Current>();
    return current.info ? &*current.info : nullptr;
}

}  // namespace Halix::BuildPipeline
