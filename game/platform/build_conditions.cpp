#include "game/platform/build_conditions.h"

template struct engine::Registered<Halix::Platform::CustomizeInConditions>;
template struct engine::Registered<Halix::Platform::DisableInConditions>;

namespace Halix::Platform {

bool BuildConditionGroup::BuildConditionChecker::Matched() const {
    static const std::map<BuildCondition, bool (*)()> constants = {
        {BuildCondition::IsEditor, Env::isEditor},
        {BuildCondition::IsIos, Env::isIos},
        {BuildCondition::IsAndroid, Env::isAndroid},
        {BuildCondition::IsStandaloneMacOs, Env::isStandaloneMacOs},
        {BuildCondition::IsStandaloneWindows, Env::isStandaloneWindows},
        {BuildCondition::IsProduction, Env::isProduction},
        {BuildCondition::IsCloudBuild, Env::isCloudBuild},
        {BuildCondition::IsTvBuild, Env::isTvBuild},
        {BuildCondition::IsDebug, Env::isDebug},
        {BuildCondition::IsBrevantBuild, Env::isBrevantBuild},
        {BuildCondition::IsHalixBox, Env::isHalixBox}};
    auto found = constants.find(condition);
    return found != constants.end() && found->second() == value;
}
bool BuildConditionGroup::ShouldRunIfAnyBuildConditionGroupMatched(
    const std::vector<BuildConditionGroup>& buildConditionGroups) {
    return std::ranges::any_of(buildConditionGroups, [](auto& group) {
        return std::ranges::all_of(group.targetConditions, &BuildConditionChecker::Matched);
    });
}

void CustomizeInConditions::Fields(engine::FieldList& f) {
    FIELDS(f, customizeConditions, customize, deferCustomizeToStart);
}
void CustomizeInConditions::OnCreate() {
    if (!deferCustomizeToStart) Customize();
}
void CustomizeInConditions::OnStart() {
    if (deferCustomizeToStart) Customize();
}
void CustomizeInConditions::Customize() {
    if (!BuildConditionGroup::ShouldRunIfAnyBuildConditionGroupMatched(customizeConditions)) return;
    for (auto& step : customize) {
        step->Capture();
        step->Show(1);
    }
}

void DisableInConditions::Fields(engine::FieldList& f) {
    FIELDS(f, disableConditions, enforceDisable);
}
void DisableInConditions::OnEnable() {
    if (enforceDisable) Disable();
}
void DisableInConditions::OnStart() {
    Disable();
}
void DisableInConditions::Disable() {
    if (BuildConditionGroup::ShouldRunIfAnyBuildConditionGroupMatched(disableConditions)) GetNode().SetActive(false);
}

}  // namespace Halix::Platform
