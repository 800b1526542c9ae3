// What kind of build this is, and scene objects that change or vanish on some of them.
#pragma once
#include "engine/animation/feedback.h"
#include "game/core/edition.h"

namespace Halix::Platform {

class Env {
    using Build = Durazi::PlatformUtils;

public:
    static bool isEditor() { return Build::IsEditor(); }
    static bool isIos() { return Build::IsOnIosDevice(); }
    static bool isAndroid() { return Build::IsOnAndroidDevice(); }
    static bool isStandaloneMacOs() { return Build::IsOnStandaloneMacOsDevice(); }
    static bool isStandaloneWindows() { return Build::IsOnStandaloneWindowsDevice(); }
    static bool isProduction() { return Build::IsProduction(); }
    static bool isCloudBuild() { return false; }
    static bool isTvBuild() { return Build::IsOnTv(); }
    static bool isDebug() { return !Build::IsProduction(); }
    static bool isBrevantBuild() { return Build::IsOnBrevantTv(); }
    static bool isHalixBox() { return Build::IsOnMarvane(); }
    static bool isUniversalBuild() { return false; }
};

enum class BuildCondition {
    IsEditor = 0,
    IsIos = 1,
    IsAndroid = 2,
    IsStandaloneMacOs = 3,
    IsStandaloneWindows = 4,
    IsProduction = 6,
    IsCloudBuild = 7,
    IsTvBuild = 11,
    IsDebug = 13,
    IsBrevantBuild = 14,
    IsHalixBox = 15
};

// All of its conditions have to hold; of several groups, any one.
struct BuildConditionGroup {
    struct BuildConditionChecker {
        BuildCondition condition = BuildCondition::IsEditor;
        bool value = true;
        void Fields(engine::FieldList& f) { FIELDS(f, condition, value); }
        bool Matched() const;  // never for a number that is no condition
    };
    std::vector<BuildConditionChecker> targetConditions;
    void Fields(engine::FieldList& f) { FIELDS(f, targetConditions); }

    static bool ShouldRunIfAnyBuildConditionGroupMatched(const std::vector<BuildConditionGroup>& buildConditionGroups);
};

// Changes the scene on some builds:
//     CustomizeInConditions {
//         customizeConditions: [ { targetConditions: [ { condition: IsTvBuild } ] } ]
//         customize: [ { ActivateStep { target: touchHint  show: false } } ]
//     }
class CustomizeInConditions final : public engine::Component {
public:
    std::vector<BuildConditionGroup> customizeConditions;
    std::vector<std::unique_ptr<engine::Step>> customize;  // all at once
    bool deferCustomizeToStart = true;                     // otherwise when it is created
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnStart() override;
    void Customize();
};

// Hides its node on some builds.
class DisableInConditions final : public engine::Component {
public:
    std::vector<BuildConditionGroup> disableConditions;
    bool enforceDisable = false;  // also when something shows the node again
    void Fields(engine::FieldList&) override;
    void OnEnable() override;
    void OnStart() override;

private:
    void Disable();
};

}  // namespace Halix::Platform
