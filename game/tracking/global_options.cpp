#include "game/tracking/global_options.h"

#include "game/tracking/display_resolution.h"

namespace Lumora {

float ProcessFrameAspectRatioExtension::GetValue(ProcessFrameAspectRatio ratio) {
    switch (ratio) {
        case ProcessFrameAspectRatio::RATIO_16_9:
            return 16.f / 9;
        case ProcessFrameAspectRatio::RATIO_4_3:
            return 4.f / 3;
    }
    throw std::logic_error("not implemented: aspect ratio " + std::to_string(int(ratio)));
}

GlobalOptions& GlobalOptions::Shared() {
    static GlobalOptions shared = [] {
        GlobalOptions options;
        options.ResetToDefaults();
        return options;
    }();
    return shared;
}

void GlobalOptions::Fields(engine::FieldList& f) {
    FIELDS(f, shouldDetectionPackAuditValue, enableInternalFeatures, useEngineWebCamera, autoEnableRuntimeStatusBar,
           performanceModeOptions, forceNeuralProcessor, forcePoseModel, forceBodyPoseScale, frameResolution,
           targetCameraName, processFrameAspectRatio, enablePauseIntention, overrideEngineResolution, autoTiltPriority,
           continuousAutoTiltMode, enableContinuousAutoTiltTweening, dewarpIgnoreGameViewport, dewarpRecoveryDelay,
           tiltAngleStepSize, tiltAngleLeeway, dewarpMinStableFrames, enableStableGameViewport, enableMLModelOTA,
           forceBodyPoseScaleChoice, forceProcessorChoice, forcePoseModelChoice, forcePoseModelChoiceStrings,
           parallelDecode, runGpuPredictionOnDedicatedThread, processExternalDetection);
}

void GlobalOptions::SetOptimizeDetectionQuality(bool optimize) {
    optimizeDetectionQuality_ = Device::Config().optimizeCameraForDetection = optimize;
}

static std::vector<BodyPoseScale> Scales() {
    std::vector<BodyPoseScale> scales;
    for (auto& entry : engine::EnumTableOf<BodyPoseScale>()) scales.push_back(BodyPoseScale(entry.value));
    return scales;
}

void GlobalOptions::ResetToDefaults() {
    GlobalOptions fresh;
    fresh.shouldDetectionPackAuditValue = shouldDetectionPackAuditValue;
    fresh.forceBodyPoseScale = forceBodyPoseScale;
    *this = std::move(fresh);
    SetOptimizeDetectionQuality(false);
    for (auto& entry : engine::EnumTableOf<BodyPoseModel>()) forcePoseModelChoiceStrings.emplace_back(entry.name);
    ResetPlatformSpecificDefaults();

    auto choice = [](auto& list, auto& value) {  // 1 for the first one, 0 for none or another
        auto found = std::find(list.begin(), list.end(), value);
        return found == list.end() ? 0 : int(found - list.begin()) + 1;
    };
    if (forceNeuralProcessor) forceProcessorChoice = int(*forceNeuralProcessor) + 1;
    if (forcePoseModel) forcePoseModelChoice = choice(forcePoseModelChoiceStrings, *forcePoseModel);
    if (forceBodyPoseScale) {
        auto scales = Scales();
        forceBodyPoseScaleChoice = choice(scales, *forceBodyPoseScale);
    }
}

void GlobalOptions::ResetPlatformSpecificDefaults() {
    namespace Build = PreprocessorSymbols;
    if (Build::switches.IsHalixLumoraEnableInternal || Build::IsDevelopment() || Build::IsEditor())
        enableInternalFeatures = true;
    if (auto mode = Device::Config().GetAutoPerformanceMode())
        performanceModeOptions = {true, mode->maxRatio, mode->minHeight, mode->maxHeight};

    using enum ProcessorType;
    using enum BodyPoseModel;
    const struct {
        bool isSet;
        ProcessorType processor;
        BodyPoseModel model;
    } forced[] = {{Build::switches.IsHalixLumoraUseNnapiInt, NNAPI, mnv1_fuse3_int8},
                  {Build::switches.IsHalixLumoraUseNnapiFloat, NNAPI, mnv1_fuse3_256p},
                  {Build::switches.IsHalixLumoraUseGpuAccurate, GPU, mnv1_fuse3_256p},
                  {Build::switches.IsHalixLumoraUseGpuFast, GPU, mnv1_a50_fuse3_256p},
                  {Build::switches.IsHalixLumoraUseGpuFastest, GPU, mnv1_a50_fuse5_256p},
                  {Build::switches.IsHalixLumoraUseHexagonInt, HEXAGON, mnv1_fuse3_int8},
                  {Build::switches.IsHalixLumoraUseHexagonFloat, HEXAGON, mnv1_fuse3_256p},
                  {Build::switches.IsHalixLumoraUseRknnFloat, RKNN, mnv1_fuse3_256p}};
    for (auto& [isSet, processor, model] : forced)
        if (isSet) {
            forceNeuralProcessor = processor;
            forcePoseModel = engine::EnumName(model);
            break;
        }
}

void GlobalOptions::ApplySettings() {
    SetResolution(overrideEngineResolution);
    if (forceProcessorChoice > 0) forceNeuralProcessor = ProcessorType(forceProcessorChoice - 1);
    if (forcePoseModelChoice > 0) forcePoseModel = forcePoseModelChoiceStrings.at(size_t(forcePoseModelChoice) - 1);
    auto scales = Scales();
    if (forceBodyPoseScaleChoice > 0 && size_t(forceBodyPoseScaleChoice) <= scales.size())
        forceBodyPoseScale = scales[size_t(forceBodyPoseScaleChoice) - 1];
}

void GlobalOptions::SetResolution(int option) {
    constexpr int heights[] = {0, 2160, 1080, 720, 480};
    if (option != 0)
        DisplayResolutionManager::instance.SetFixedResolution(option > 0 && option < 5 ? heights[option] : 0);
}

}  // namespace Lumora
