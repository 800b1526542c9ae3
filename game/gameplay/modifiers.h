// What a chapter changes about a play. Every controller looks at all modifiers before the first of them changes
// anything.
#pragma once
#include <span>

#include "game/content/beatmap/beatmap_preparer.h"
#include "game/content/config/book_info.h"

namespace Durazi {

class GameEngineManager;
class ModPosePostProcessor;

// ---- what is changed, made from the designers' ModConfig

struct ModifierConfig {
    virtual ~ModifierConfig() = default;
    static std::unique_ptr<const ModifierConfig> CreateConfig(const ModConfig& mod);  // null for the end marker
};
using ModifierConfigs = std::vector<std::unique_ptr<const ModifierConfig>>;
ModifierConfigs CreateModifierConfigs(std::span<const std::unique_ptr<ModConfig>> mods);

struct FloatXValueModifierConfig : ModifierConfig {
    explicit FloatXValueModifierConfig(float v) : value(v) {}
    float value;  // a factor
};
struct IntXValueModifierConfig : ModifierConfig {
    explicit IntXValueModifierConfig(int v) : value(v) {}
    int value;
};
struct SpeedModifierConfig final : FloatXValueModifierConfig {
    using FloatXValueModifierConfig::FloatXValueModifierConfig;
};
struct CatchNodeSizeModifierConfig final : FloatXValueModifierConfig {
    using FloatXValueModifierConfig::FloatXValueModifierConfig;
};
struct SlashLaneLengthModifierConfig final : FloatXValueModifierConfig {
    using FloatXValueModifierConfig::FloatXValueModifierConfig;
};
struct LargeSlashModifierConfig final : FloatXValueModifierConfig {
    enum class TargetType { Slash, Slide };
    LargeSlashModifierConfig(TargetType type, float multiplier)
        : FloatXValueModifierConfig(multiplier), targetType(type) {}
    TargetType targetType;
};
struct LifeSystemModifierConfig final : ModifierConfig {};

enum class PoseModType { None, LongArm, ShortArm, ReverseLeftRight, ReverseUpDown, PoseHorizontalScale, PoseRotation };
struct PoseModifierConfig : ModifierConfig {
    explicit PoseModifierConfig(PoseModType type) : poseModType(type) {}
    PoseModType poseModType;
};
struct FloatValuePoseModifierConfig final : PoseModifierConfig {
    FloatValuePoseModifierConfig(PoseModType type, float v) : PoseModifierConfig(type), value(v) {}
    float value;
};
struct BeatmapModifierConfig final : ModifierConfig {
    explicit BeatmapModifierConfig(BeatmapModType type) : beatmapModType(type) {}
    BeatmapModType beatmapModType;
};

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

}  // namespace Durazi
