#include "game/content/config/modifier_config.h"

#include <stdexcept>

#include "engine/base/format.h"

namespace Durazi {

std::unique_ptr<const ModifierConfig> ModifierConfig::CreateConfig(const ModConfig& mod) {
    const float value = mod.spriteFloatConfig.floatValue;
    switch (mod.modType) {
        case ModType::LargeSlash:
            return std::make_unique<LargeSlashModifierConfig>(LargeSlashModifierConfig::TargetType::Slash, value);
        case ModType::LargeSlide:
            return std::make_unique<LargeSlashModifierConfig>(LargeSlashModifierConfig::TargetType::Slide, value);
        case ModType::SlowerSpeed:
        case ModType::FasterSpeed:
            return std::make_unique<SpeedModifierConfig>(value);
        case ModType::LifeSystem:
            return std::make_unique<LifeSystemModifierConfig>();
        case ModType::SmallerCatchNoteSize:
        case ModType::LargerCatchNoteSize:
            return std::make_unique<CatchNodeSizeModifierConfig>(value);
        case ModType::LongArm:
            return std::make_unique<FloatValuePoseModifierConfig>(PoseModType::LongArm, value);
        case ModType::ShortArm:
            return std::make_unique<FloatValuePoseModifierConfig>(PoseModType::ShortArm, value);
        case ModType::PoseReverseLeftRight:
            return std::make_unique<PoseModifierConfig>(PoseModType::ReverseLeftRight);
        case ModType::PoseReverseUpDown:
            return std::make_unique<PoseModifierConfig>(PoseModType::ReverseUpDown);
        case ModType::PoseHorizontalScale:
            return std::make_unique<FloatValuePoseModifierConfig>(PoseModType::PoseHorizontalScale, value);
        case ModType::PoseHorizontalRotation:
            return std::make_unique<FloatValuePoseModifierConfig>(PoseModType::PoseRotation, value);
        case ModType::SlashSudden:
            return std::make_unique<SlashLaneLengthModifierConfig>(value);
        case ModType::NextValue:
            return nullptr;
    }
    throw std::out_of_range(engine::Format("modType {0}", int(mod.modType)));
}

ModifierConfigs CreateModifierConfigs(std::span<const std::unique_ptr<ModConfig>> mods) {
    ModifierConfigs configs;
    for (auto& mod : mods) configs.push_back(ModifierConfig::CreateConfig(*mod));
    return configs;
}

}  // namespace Durazi
