#include "game/bodypose/pose_models.h"

#include "engine/base/format.h"

namespace Lumora {

std::array<Resolution, 2> PoseModelUtils::GetSizeOptions(BodyPoseScale scaleLevel) {
    static constexpr Resolution sizes[]{{256, 144}, {336, 189}, {368, 207}, {416, 234},
                                        {448, 252}, {480, 270}, {512, 288}};
    const Resolution* size = std::ranges::find(sizes, int(scaleLevel), &Resolution::height);
    if (size == std::end(sizes)) size = sizes;
    return {*size, Resolution{size->height, size->width}};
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
