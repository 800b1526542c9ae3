// Which version of the game this is, and what the build pipeline wrote about the build, if it did.
#pragma once
#include <compare>

#include "engine/objects/library.h"
#include "game/core/date_time.h"

namespace Halix::BuildPipeline {

// What a build left as NAME.json beside the content; none where nothing did.
std::optional<std::string> ReadBuildRecord(const std::string& name);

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

    static constexpr const char* fileName = "hbp-info";
    static const HBPInfo* GetCurrent();  // null when there is none; read once
};

}  // namespace Halix::BuildPipeline

namespace Durazi {

struct AppVersion {
    int majorVersion = 0, minorVersion = 0, revision = 0;
    auto operator<=>(const AppVersion&) const = default;
    int CompareTo(const AppVersion& other) const;  // negative, zero or positive
    void Fields(engine::FieldList& f) { FIELDS(f, majorVersion, minorVersion, revision); }
};

class AppVersionConfig final : public engine::Object {
public:
    AppVersion version;
    std::string VersionString() const;  // "2.0.1"
    std::string VersionStringForAnalytics() const { return VersionString(); }
    std::string VersionStringForCheckUpdates() const { return VersionString(); }
    std::string DisplayVersionInSettings() const { return "V" + VersionString(); }
    // What the build pipeline knows: "2.0.1 (12)" and " (12)". Without it "--non-hbp--" and nothing.
    std::string GetHbpVersionString() const;
    static std::string GetOptionalHbpBuildNumber();
    void Fields(engine::FieldList&) override;
};

// Comes from the manifest that a build service leaves beside the content; empty without one.
struct BuildInformation : Halix::BuildPipeline::CloudBuildInfo {
    static const BuildInformation& TheInfo();
    static void LoadBuildManifest();
};

}  // namespace Durazi
