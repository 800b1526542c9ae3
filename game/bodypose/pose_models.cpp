#include "game/bodypose/pose_models.h"

#include "engine/base/format.h"

namespace Lumora {

std::array<Resolution, 2> PoseModelUtils::GetSizeOptions(BodyPoseScale scaleLevel) {
    auto bothWays = [](int width, int height) { return std::array<Resolution, 2>{{{width, height}, {height, width}}}; };
    switch (scaleLevel) {
        case BodyPoseScale::Level189:
            return bothWays(336, 189);
        case BodyPoseScale::Level207:
            return bothWays(368, 207);
        case BodyPoseScale::Level234:
            return bothWays(416, 234);
        case BodyPoseScale::Level252:
            return bothWays(448, 252);
        case BodyPoseScale::Level270:
            return bothWays(480, 270);
        case BodyPoseScale::Level288:
            return bothWays(512, 288);
        default:
            return bothWays(256, 144);
    }
}

std::string PoseModelUtils::ModelFileName(std::string_view modelName, int width, int height) {
    return engine::Format("{0}_w{1}xh{2}", modelName, width, height);
}

std::filesystem::path PoseModelUtils::ModelPath(const std::string& modelNameOrPath, int width, int height,
                                                std::string_view extension) {
    if (std::filesystem::path(modelNameOrPath).is_absolute()) return modelNameOrPath;
    return "mlModels" /
           std::filesystem::path(ModelFileName(modelNameOrPath, width, height) + "." + std::string(extension));
}

BodyPoseDetectionConfig BodyPoseDetectionConfig::Create() {
    const GlobalOptions& options = GlobalOptions::Shared();
    const InferenceConfig device = Device::Config().GetInferenceConfig();
    return {options.forcePoseModel.value_or(std::string(engine::EnumName(GetPoseModel(device)))),
            options.forceNeuralProcessor.value_or(device.processorType)};
}

BodyPoseModel BodyPoseDetectionConfig::GetPoseModel(const InferenceConfig& config) {
    const int firstOfType =
        int(config.modelType == ModelType::Int8 ? BodyPoseModel::mnv1_fuse3_int8 : BodyPoseModel::mnv1_fuse3_256p);
    return BodyPoseModel(firstOfType + int(config.modelPreference));  // Accurate, Fast, Fastest
}

}  // namespace Lumora
