// What a chapter changes about a play, made from the designers' ModConfig.
#pragma once
#include <span>

#include "game/content/beatmap/beatmap_preparer.h"
#include "game/content/config/book_info.h"

namespace Durazi {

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

}  // namespace Durazi
