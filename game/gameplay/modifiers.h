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

protected:
    // The last modifier of a kind wins.
    template <class Config, class Base, class Value>
    void Override(const ModifierConfigs& modifierConfigs, Value Base::* from, Value& to) {
        for (auto& config : modifierConfigs)
            if (auto* own = dynamic_cast<const Config*>(config.get())) {
                useOverride = true;
                to = own->*from;
            }
    }
};

class ModCollection final : public engine::Component {
public:
    std::vector<engine::Ref<ModController>> modControllers;
    void Fields(engine::FieldList&) override;
};

class SlashLaneSpeedModController final : public ModController {
public:
    float overrideSpeedMultiplier = 1;
    void ApplyMod() override;
    void ConfigWithModifierConfigs(const ModifierConfigs& modifierConfigs) override;
    void Fields(engine::FieldList&) override;
};

class CatchSpeedModController final : public ModController {
public:
    float overrideSpeedMultiplier = 1;
    void ApplyMod() override;
    void ConfigWithModifierConfigs(const ModifierConfigs& modifierConfigs) override;
    void Fields(engine::FieldList&) override;
};

class NoteSizeModController final : public ModController {
public:
    float noteSizeMultiplier = 1;
    void ApplyMod() override;
    void ConfigWithModifierConfigs(const ModifierConfigs& modifierConfigs) override;
    void Fields(engine::FieldList&) override;
};

class SlashLaneLengthModController final : public ModController {
public:
    float overrideLengthMultiplier = 1;
    void ApplyMod() override;
    void ConfigWithModifierConfigs(const ModifierConfigs& modifierConfigs) override;
    void Fields(engine::FieldList&) override;
};

class LifeSystemModController final : public ModController {
public:
    bool overrideEnableLifeSystem = false;
    void ApplyMod() override;
    void ConfigWithModifierConfigs(const ModifierConfigs& modifierConfigs) override;
    void Fields(engine::FieldList&) override;
};

class BeatmapModController final : public ModController {
public:
    BeatmapModType overrideBeatmapModType = BeatmapModType::None;
    void ApplyMod() override;
    void ConfigWithModifierConfigs(const ModifierConfigs& modifierConfigs) override;
    void Fields(engine::FieldList&) override;
};

// How far a stroke must go.
class LargeSlashModController final : public ModController {
public:
    float defaultSlashMoveLength = 12;  // inches
    float overrideUseLargeSlashMultiplier = 1;
    void ApplyMod() override;
    void ConfigWithModifierConfigs(const ModifierConfigs& modifierConfigs) override;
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
