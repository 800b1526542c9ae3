// Which pose network a device runs, on what, and where its file lies.
#pragma once
#include <filesystem>

#include "game/tracking/global_options.h"

namespace Lumora {

namespace PoseModelUtils {

// The input sizes of a scale: landscape first, then portrait. An unknown scale counts as Level144.
std::array<Resolution, 2> GetSizeOptions(BodyPoseScale scaleLevel);
std::string ModelFileName(std::string_view modelName, int width, int height);  // also the key of a delivered model
// In the packaged data, unless the name is an absolute path: that is taken as it is.
std::filesystem::path ModelPath(const std::string& modelNameOrPath, int width, int height, std::string_view extension);

}  // namespace PoseModelUtils

struct BodyPoseDetectionConfig {
    std::string bodyPoseModel;
    ProcessorType processorType = ProcessorType::CPU;

    static BodyPoseDetectionConfig Create();  // as the device profile says, unless a developer forces something else
    static BodyPoseModel GetPoseModel(const InferenceConfig& config);
};

}  // namespace Lumora
