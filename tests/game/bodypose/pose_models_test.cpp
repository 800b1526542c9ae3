#include "game/bodypose/pose_models.h"

#include <gtest/gtest.h>

#include "engine/program/content.h"
#include "game/bodypose/body_pose_detection_engine.h"

using namespace Lumora;

TEST(PoseModels, TheShapeOfTheFrameDecidesTheInput) {
    struct Case {
        double width, height;
        BodyPoseScale scale;
        std::optional<Resolution> size;
    };
    const Case cases[]{{1280, 720, BodyPoseScale::Level207, Resolution{368, 207}},
                       {720, 1280, BodyPoseScale::Level288, Resolution{288, 512}},
                       {654, 368, BodyPoseScale(7), Resolution{256, 144}},
                       {640, 480, BodyPoseScale::Level144, std::nullopt}};
    for (auto& [width, height, scale, size] : cases)
        EXPECT_EQ(BodyPoseDetectionEngine::ChoosePoseInputSize(width / height, scale), size) << width;
}

TEST(PoseModels, FilesAreFoundByNameAndSize) {
    EXPECT_EQ(PoseModelUtils::ModelPath("mnv1_fuse3_int8", 256, 144, "rknn"),
              "mlModels/mnv1_fuse3_int8_w256xh144.rknn");
    EXPECT_EQ(PoseModelUtils::ModelPath("/elsewhere/my.tflite", 256, 144, "rknn"), "/elsewhere/my.tflite");
}

TEST(PoseModels, AreThereUnderEveryNameThatCanBeChosen) {
    for (auto& [value, name] : engine::EnumTableOf<BodyPoseModel>())
        for (int size : {144, 189, 207, 234, 252, 270, 288}) {
            const auto [width, height] = PoseModelUtils::GetSizeOptions(BodyPoseScale(size))[0];
            const auto path = PoseModelUtils::ModelPath(std::string(name), width, height, "tflite");
            EXPECT_TRUE(exists(engine::AssetFolder() / path)) << path;
        }
}

TEST(PoseModels, TheDeviceDecidesTheModel) {
    using enum ModelPreference;
    const std::pair<InferenceConfig, BodyPoseModel> cases[]{
        {{ProcessorType::CPU, ModelType::FloatingPoint, Accurate}, BodyPoseModel::mnv1_fuse3_256p},
        {{ProcessorType::CPU, ModelType::FloatingPoint, Fastest}, BodyPoseModel::mnv1_a50_fuse5_256p},
        {{ProcessorType::CPU, ModelType::Int8, Fast}, BodyPoseModel::mnv1_a50_fuse3_int8},
        {{ProcessorType::CPU, ModelType::Int8, Fastest}, BodyPoseModel::mnv1_a50_fuse5_int8}};
    for (auto& [config, model] : cases) EXPECT_EQ(BodyPoseDetectionConfig::GetPoseModel(config), model);

    GlobalOptions& options = GlobalOptions::Shared();
    EXPECT_EQ(BodyPoseDetectionConfig::Create().processorType, ProcessorType::CPU);
    options.forcePoseModel = "another";
    EXPECT_EQ(BodyPoseDetectionConfig::Create().bodyPoseModel, "another");
    options.forcePoseModel.reset();
}
