// The player's level, the factors of the skill rating, and what a device can do.
#pragma once
#include "game/core/enum_dictionary.h"
#include "game/playerdata/records/best_records.h"

namespace Durazi {

class ProfileLevelConfig final : public engine::Object {
public:
    struct Progress {
        int level = 0;
        int experience = 0, span = 0;  // into the level, and of the whole level; both 0 at the top
        bool operator==(const Progress&) const = default;
    };
    std::vector<int> cumulativeExpList;  // the total experience at which each level starts

    int MaxLevel() const { return int(cumulativeExpList.size()) - 1; }
    int GetExpToNextLv(int currentLevel) const;  // -1 at the top
    int GetCumulativeExp(int currentLevel, int currentExp) const;
    Progress Decompose(int totalExperience) const;
    void Fields(engine::FieldList&) override;
    void Loaded() override;
};

class SkillRatingConfig final : public engine::Object {
public:
    EnumDictionary<AccuracyGrade, int> factorMap;
    int accountableSongs = 20;
    RatingConfig ratingConfig;
    RatingConfig GetRatingConfig() const;  // without the songs' levels
    void Fields(engine::FieldList&) override;
};

enum class DeviceCapabilityTier { Low, Median, High, VeryHigh, VeryLow };
enum class GraphicsQualityTier { Low, Medium, High };
enum class VisualEffectsTier { Low, Medium, High };
enum class CameraPreviewVisibility { Setup, Always, Never };

namespace DeviceCapabilityTierUtils {
DeviceCapabilityTier ComputeDefaultDeviceCapabilityTier();
}
namespace GraphicsQualityTierUtils {
GraphicsQualityTier ComputeDefaultGraphicsQualityTier();
}
namespace VisualEffectsTierUtils {
VisualEffectsTier ComputeDefaultVideoEffectsTier();
float ParticleSystemBurstCountReduceFactor(VisualEffectsTier tier);
}  // namespace VisualEffectsTierUtils
namespace GameplaySettingsUtils {
constexpr bool GetEnablePostProcessingDefaultValue() {
    return false;
}
bool GetEnableCameraShakeDefaultValue();
CameraPreviewVisibility GetCameraPreviewVisibilityDefaultValue();
}  // namespace GameplaySettingsUtils

}  // namespace Durazi
