// What a chapter changes about a play. Every controller looks at all modifiers before the first of them changes
// anything.
#pragma once
#include "game/content/config/modifier_config.h"

namespace Durazi {

class GameEngineManager;
class ModPosePostProcessor;

// ---- who changes it

class ModController : public engine::Component {
public:
    bool useOverride = false;  // a modifier decides, not the player's settings
    engine::Ref<GameEngineManager> gameEngineManager;

    virtual void ApplyMod() = 0;
    virtual void ConfigWithModifierConfigs(const ModifierConfigs& modifierConfigs) = 0;
    void Fields(engine::FieldList&) override;
};

// Has a value that a chapter may set in place of the player's own. The last modifier of a kind wins.
template <class Config, auto value>
class ValueModController : public ModController {
public:
    using Value = std::remove_cvref_t<decltype(std::declval<Config>().*value)>;
    Value overrideValue = Value(std::is_enum_v<Value> ? 0 : 1);  // changes nothing

    void ConfigWithModifierConfigs(const ModifierConfigs& modifierConfigs) override {
        for (auto& config : modifierConfigs)
            if (auto* own = dynamic_cast<const Config*>(config.get())) {
                useOverride = true;
                overrideValue = own->*value;
            }
    }
    void Fields(engine::FieldList& f) override {
        ModController::Fields(f);
        FIELDS(f, overrideValue);
    }

protected:
    Value ValueOr(Value own) const { return useOverride ? overrideValue : own; }
};

class ModCollection final : public engine::Component {
public:
    std::vector<engine::Ref<ModController>> modControllers;
    void Fields(engine::FieldList&) override;
};

class SlashLaneSpeedModController final : public ValueModController<SpeedModifierConfig, &SpeedModifierConfig::value> {
public:
    void ApplyMod() override;
};

class CatchSpeedModController final : public ValueModController<SpeedModifierConfig, &SpeedModifierConfig::value> {
public:
    void ApplyMod() override;
};

class NoteSizeModController final
    : public ValueModController<CatchNodeSizeModifierConfig, &CatchNodeSizeModifierConfig::value> {
public:
    void ApplyMod() override;
};

class SlashLaneLengthModController final
    : public ValueModController<SlashLaneLengthModifierConfig, &SlashLaneLengthModifierConfig::value> {
public:
    void ApplyMod() override;
};

class LifeSystemModController final : public ModController {
public:
    bool overrideEnableLifeSystem = false;
    void ApplyMod() override;
    void ConfigWithModifierConfigs(const ModifierConfigs& modifierConfigs) override;
    void Fields(engine::FieldList&) override;
};

class BeatmapModController final
    : public ValueModController<BeatmapModifierConfig, &BeatmapModifierConfig::beatmapModType> {
public:
    void ApplyMod() override;
};

// How far a stroke must go.
class LargeSlashModController final
    : public ValueModController<LargeSlashModifierConfig, &LargeSlashModifierConfig::value> {
public:
    float defaultSlashMoveLength = 12;  // inches
    void ApplyMod() override;
    void Fields(engine::FieldList&) override;
};

class PoseModController final : public ModController {
public:
    engine::Ref<ModPosePostProcessor> postProcessor;
    void ApplyMod() override;
    void ConfigWithModifierConfigs(const ModifierConfigs& modifierConfigs) override;
    void Fields(engine::FieldList&) override;

private:
    std::shared_ptr<const PoseModifierConfig> overridePoseModifierConfig_;
};

// In the hand-target mode notes may travel from the middle to their places.
class CircleLaneModController final : public ModController {
public:
    bool forceUseCircleLaneMod = false;
    void ApplyMod() override;
    void ConfigWithModifierConfigs(const ModifierConfigs&) override {}  // no chapter asks for it
    void Fields(engine::FieldList&) override;
};

}  // namespace Durazi
