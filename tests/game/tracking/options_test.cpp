#include "game/tracking/global_options.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <fstream>

#include "engine/base/log.h"
#include "game/tracking/display_resolution.h"

using namespace Lumora;

TEST(DeviceProfile, KnowsDevicesByTheirModel) {
    const std::pair<const char*, DeviceType> cases[] = {
        {"amlogic GDC-001", DeviceType::HalixGDC001},
        {"AMLOGIC x", DeviceType::HalixBoxQ5R},
        {"rockchip Redcurrant", DeviceType::HalixBoxRedcurrant},
        {"ROCKCHIP Redcurrant", DeviceType::GenericAndroid},
    };
    for (auto& [model, type] : cases) EXPECT_EQ(Device::ResolveDeviceType(model), type) << model;
}

TEST(DeviceProfile, AFileMakesThisDevicePoseAsAnother) {
    engine::LogCapture log;
    auto path = std::filesystem::temp_directory_path() / ("device_model_" + std::to_string(getpid()));
    EXPECT_EQ(Device::ResolveDeviceModel(path).deviceType, DeviceType::Others);
    std::ofstream(path) << "  rockchip MarvaneP2  \nsecond line";
    DeviceModel posed = Device::ResolveDeviceModel(path);
    EXPECT_EQ(posed.model, "!rockchip MarvaneP2");
    EXPECT_EQ(posed.deviceType, DeviceType::HalixBoxMarvaneP2);
    EXPECT_EQ(log.Texts().back(), "Spoofed device model: rockchip MarvaneP2");
    std::ofstream(path) << "";
    EXPECT_EQ(Device::ResolveDeviceModel(path).model, "!");
    std::filesystem::remove(path);
}

TEST(DeviceProfile, ChoosesNetworkAndFrameRate) {
    using enum ProcessorType;
    using enum ModelType;
    using enum ModelPreference;
    DeviceConfig desktop({"", DeviceType::Others}), phone({"", DeviceType::GenericAndroid}),
        quince({"", DeviceType::Quince});
    EXPECT_EQ(desktop.GetInferenceConfig(), (InferenceConfig{CPU, FloatingPoint, Accurate}));
    phone.genericDevicePerformance = GenericDevicePerformance::Level1;
    EXPECT_EQ(phone.GetInferenceConfig(), (InferenceConfig{GPU, FloatingPoint, Fastest}));
    EXPECT_EQ(quince.CameraFrameRate(), 30);
    quince.optimizeCameraForDetection = true;
    EXPECT_EQ(quince.CameraFrameRate(), 28);
}

TEST(GlobalOptions, MenuNumbersForceValuesUntilTheReset) {
    GlobalOptions options;
    options.ResetToDefaults();
    EXPECT_FALSE(options.forcePoseModel);
    options.forcePoseModelChoice = 4;
    options.forceProcessorChoice = 3;
    options.forceBodyPoseScaleChoice = 7;
    options.ApplySettings();
    EXPECT_EQ(options.forcePoseModel, "mnv1_fuse3_int8");
    EXPECT_EQ(options.forceNeuralProcessor, ProcessorType::CPU);
    EXPECT_EQ(options.forceBodyPoseScale, BodyPoseScale::Level288);
    options.forcePoseModelChoice = 0;
    options.ApplySettings();
    EXPECT_TRUE(options.forcePoseModel);
    options.ResetToDefaults();
    EXPECT_FALSE(options.forcePoseModel);
    EXPECT_EQ(options.forceBodyPoseScaleChoice, 7);  // a forced scale outlives the reset
}

TEST(GlobalOptions, BuildSwitchesForceABackEnd) {
    PreprocessorSymbols::switches.IsHalixLumoraUseGpuFast = true;
    PreprocessorSymbols::switches.IsHalixLumoraUseRknnFloat = true;
    GlobalOptions options;
    options.ResetToDefaults();
    PreprocessorSymbols::switches = {};
    EXPECT_EQ(options.forceNeuralProcessor, ProcessorType::GPU);
    EXPECT_EQ(options.forcePoseModel, "mnv1_a50_fuse3_256p");
    EXPECT_EQ(options.forcePoseModelChoice, 2);
}

namespace {
struct FakeDisplay : IDisplay {
    explicit FakeDisplay(int width, int height) : size{width, height}, full(size) {}
    Resolution size, full;
    Resolution FullSize() override { return full; }
    bool IsFullScreen() override { return true; }
    void SetResolution(Resolution resolution) override { size = resolution; }
};
}  // namespace

TEST(DisplayResolution, IsLowerWhileTrackingRuns) {
    auto& options = GlobalOptions::Shared().performanceModeOptions;
    auto before = options;
    struct Case {
        Resolution full;
        int height;
        Resolution lowered;
    };
    for (auto& c : {Case{{3840, 2160}, 1080, {1920, 1080}}, Case{{1280, 720}, 1080, {1280, 720}},
                    Case{{2340, 1080}, 720, {1560, 720}}}) {
        engine::LogCapture log;
        FakeDisplay display(c.full.width, c.full.height);
        DisplayResolutionManager manager;
        manager.display = &display;
        options = {true, 1, c.height, c.height};
        manager.EnterPerformanceMode();
        EXPECT_EQ(display.size, c.lowered);
        EXPECT_EQ(log.Texts().back(),
                  engine::Format("Set resolution to {0}x{1}, PM count = 1", c.lowered.width, c.lowered.height));
        manager.SetFixedResolution(480);
        EXPECT_EQ(display.size.height, 480);
        manager.ClearFixedResolution();
        manager.ExitPerformanceMode();
        EXPECT_EQ(display.size, c.full);
    }
    options = before;

    engine::LogCapture log;
    FakeDisplay unknown(0, 0);
    DisplayResolutionManager manager;
    manager.display = &unknown;
    manager.ExitPerformanceMode();
    EXPECT_EQ(log.Texts()[0], "Cannot restore to original resolution as data is not available (0, 0).");
}
