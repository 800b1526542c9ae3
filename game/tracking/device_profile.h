// What kind of device this is, and what the tracking library therefore does: the network's back end, how far the
// display is lowered, the camera's frame rate.
#pragma once
#include <filesystem>

namespace Lumora {

enum class DeviceType {
    HalixGDC001,
    HalixBoxQ5R,
    HalixBoxRedcurrant,
    HalixBoxMarvaneP2,
    HalixBoxQKRA07C5,
    Quince,
    NvidiaShieldTV,
    QuenbyWrenlo,
    SynapticsMarlin,
    BriskoTW40_2,
    GenericAndroid,
    MacOS,
    iOS,
    tvOS,
    Windows,
    Others  // the Linux desktop
};
enum class GenericDevicePerformance { Level1, Level2, Level3 };
enum class GameExitBehavior { Disabled, BackOnce, BackTwice };
enum class ProcessorType { GPU, NNAPI, CPU, HEXAGON, RKNN, ENGINE_NET };
enum class ModelType { Int8, FloatingPoint };
enum class ModelPreference { Accurate, Fast, Fastest };

struct DeviceModel {
    std::string model;
    DeviceType deviceType;
};
struct AutoPerformanceMode {
    int minHeight, maxHeight;
    float maxRatio;
};
struct InferenceConfig {
    ProcessorType processorType;
    ModelType modelType;
    ModelPreference modelPreference;
    bool operator==(const InferenceConfig&) const = default;
};

class DeviceConfig {
public:
    explicit DeviceConfig(DeviceModel model) : deviceModel(std::move(model)) {}
    const DeviceModel deviceModel;
    bool optimizeCameraForDetection = false;
    GenericDevicePerformance genericDevicePerformance = GenericDevicePerformance::Level3;

    const std::string& Model() const { return deviceModel.model; }
    std::string_view TypeName() const;  // "GenericAndroid"
    std::optional<AutoPerformanceMode> GetAutoPerformanceMode() const;
    int CameraFrameRate() const;
    InferenceConfig GetInferenceConfig() const;
    bool IsTV() const;
    GameExitBehavior ExitBehavior() const;
};

namespace Device {

DeviceConfig& Config();  // of this process, resolved at first use

DeviceType ResolveDeviceType(std::string_view deviceModel);  // of a model as an Android system reports it
// The first line of the override file, if there is one, makes this device pose as another.
DeviceModel ResolveDeviceModel(const std::filesystem::path& overrideFile);

}  // namespace Device

// Build switches of the tracking library. Some say what the edition is; the others are changed by hand at start.
namespace PreprocessorSymbols {

bool IsDevelopment();
bool IsEditor();
bool IsIOS();
bool IsTvOS();
bool IsAndroid();
bool IsStandaloneWindows();

struct Switches {
    bool IsHalixLumoraEnableInternal = false;
    bool IsHalixLumoraPmRes720 = false, IsHalixLumoraPmRes1080 = false;  // display height while tracking
    // Force a back end and a model on the pose detector; the first one that is set counts.
    bool IsHalixLumoraUseNnapiInt = false, IsHalixLumoraUseNnapiFloat = false;
    bool IsHalixLumoraUseGpuAccurate = false, IsHalixLumoraUseGpuFast = false, IsHalixLumoraUseGpuFastest = false;
    bool IsHalixLumoraUseHexagonInt = false, IsHalixLumoraUseHexagonFloat = false;
    bool IsHalixLumoraUseRknnFloat = false;
};
extern Switches switches;
constexpr bool IsHalixLumoraUseOldPoseDefinition = true;

}  // namespace PreprocessorSymbols

namespace DeviceUtils {

enum class ScreenOrientation { Unknown, Portrait, PortraitUpsideDown, LandscapeLeft, LandscapeRight, AutoRotation };
ScreenOrientation ScreenOrientationFromDeviceOrientation(int deviceOrientation);  // other than 1 to 4: Unknown
bool IsValidScreenOrientation(ScreenOrientation);

}  // namespace DeviceUtils
}  // namespace Lumora
