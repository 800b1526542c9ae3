#include "game/tracking/device_profile.h"

#include <cstring>
#include <fstream>

#include "engine/base/log.h"
#include "engine/base/storage.h"
#include "engine/objects/enum_names.h"
#include "game/core/edition.h"

namespace Lumora {

using enum DeviceType;

namespace {

std::string Trimmed(std::string text) {
    constexpr const char* blanks = " \t\r\n";
    text.erase(0, std::min(text.find_first_not_of(blanks), text.size()));
    text.erase(text.find_last_not_of(blanks) + 1);
    return text;
}

std::string SystemDeviceModel() {
    std::string model;
    for (const char* file : {"/sys/devices/virtual/dmi/id/sys_vendor", "/sys/devices/virtual/dmi/id/product_name",
                             "/proc/device-tree/model"})  // the last one on boards without a BIOS
        if (auto text = engine::ReadWholeFile(file)) {
            std::string words = Trimmed(text->substr(0, text->find('\0')));
            if (!words.empty()) model += (model.empty() ? "" : " ") + words;
        }
    return model.empty() ? "unknown" : model;
}

// Only Android systems are told apart by their model.
DeviceType TypeOfThisDevice(std::string_view model) {
    using Durazi::PlatformUtils;
    if (PlatformUtils::IsOnAndroidDevice() || PlatformUtils::IsOnTv()) return Device::ResolveDeviceType(model);
    if (PlatformUtils::IsOnIosDevice()) return iOS;
    if (PlatformUtils::IsOnStandaloneMacOsDevice()) return MacOS;
    if (PlatformUtils::IsOnStandaloneWindowsDevice()) return Windows;
    return Others;
}

}  // namespace

DeviceType Device::ResolveDeviceType(std::string_view deviceModel) {
    if (deviceModel.find("GDC-001") != deviceModel.npos) return HalixGDC001;
    if (deviceModel.find("QKRA07C5") != deviceModel.npos) return HalixBoxQKRA07C5;
    std::string lower(deviceModel);
    for (char& c : lower)
        if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
    if (lower.find("amlogic") != lower.npos) return HalixBoxQ5R;

    static const std::map<std::string_view, DeviceType> known{
        {"rockchip Redcurrant", HalixBoxRedcurrant},  {"rockchip MarvaneP2", HalixBoxMarvaneP2},
        {"Brevant CP Ltd VB300-lin", Quince},         {"Brevant CP Ltd QUINCE_CAD1x", Quince},
        {"NVIDIA SHIELD Android TV", NvidiaShieldTV}, {"Quenby Wrenlo TV Cam", QuenbyWrenlo},
        {"synaptics marlin", SynapticsMarlin},        {"Brisko Inc TW40_2", BriskoTW40_2}};
    auto found = known.find(deviceModel);
    return found == known.end() ? GenericAndroid : found->second;
}

DeviceModel Device::ResolveDeviceModel(const std::filesystem::path& overrideFile) {
    std::string model = SystemDeviceModel();
    engine::LogInfo("Device model: {0}", model);
    std::error_code error;
    if (std::filesystem::exists(overrideFile, error)) {
        std::ifstream file(overrideFile);
        std::string line;
        if (file && (std::getline(file, line) || file.eof())) {
            line = Trimmed(line);
            engine::LogInfo("Spoofed device model: {0}", line);
            return {"!" + line, ResolveDeviceType(line)};
        }
        engine::LogError("Cannot read {0}: {1}", overrideFile.string(), std::strerror(errno));
    }
    return {model, TypeOfThisDevice(model)};
}

DeviceConfig& Device::Config() {
    static DeviceConfig config(ResolveDeviceModel(engine::DataFolder() / "device_model"));
    return config;
}

std::string_view DeviceConfig::TypeName() const {
    return engine::EnumName(deviceModel.deviceType);
}

InferenceConfig DeviceConfig::GetInferenceConfig() const {
    using enum ProcessorType;
    using enum ModelType;
    using enum ModelPreference;
    switch (deviceModel.deviceType) {
        case HalixGDC001:
        case HalixBoxQ5R:
        case HalixBoxQKRA07C5:
        case QuenbyWrenlo:
        case SynapticsMarlin:
        case BriskoTW40_2:
            return {NNAPI, Int8, Accurate};
        case HalixBoxRedcurrant:
        case HalixBoxMarvaneP2:
            return {RKNN, FloatingPoint, Accurate};
        case Quince:
            return {HEXAGON, Int8, Accurate};
        case NvidiaShieldTV:
            return {GPU, FloatingPoint, Fast};
        case Windows:
            return {ENGINE_NET, FloatingPoint, Accurate};
        default:
            break;
    }
    ModelPreference preference = Accurate;
    if (genericDevicePerformance == GenericDevicePerformance::Level1) preference = Fastest;
    if (genericDevicePerformance == GenericDevicePerformance::Level2) preference = Fast;
    return {deviceModel.deviceType == Others ? CPU : GPU, FloatingPoint, preference};
}

std::optional<AutoPerformanceMode> DeviceConfig::GetAutoPerformanceMode() const {
    switch (deviceModel.deviceType) {
        case HalixGDC001:
        case HalixBoxQ5R:
        case HalixBoxRedcurrant:
        case HalixBoxMarvaneP2:
        case HalixBoxQKRA07C5:
        case NvidiaShieldTV:
        case BriskoTW40_2:
            return AutoPerformanceMode{1080, 1080, 1};
        case QuenbyWrenlo:
        case SynapticsMarlin:
            return AutoPerformanceMode{720, 720, 1};
        default:
            return {};
    }
}

int DeviceConfig::CameraFrameRate() const {
    return deviceModel.deviceType == Quince && optimizeCameraForDetection ? 28 : 30;
}

bool DeviceConfig::IsTV() const {
    if (deviceModel.deviceType == GenericAndroid) return Durazi::PlatformUtils::IsOnTv();
    return deviceModel.deviceType < GenericAndroid || deviceModel.deviceType == tvOS;
}

GameExitBehavior DeviceConfig::ExitBehavior() const {
    return deviceModel.deviceType == HalixGDC001 ? GameExitBehavior::BackOnce : GameExitBehavior::BackTwice;
}

bool PreprocessorSymbols::IsDevelopment() {
    return Durazi::CurrentEdition() == Durazi::Edition::Development;
}
bool PreprocessorSymbols::IsEditor() {
    return Durazi::PlatformUtils::IsEditor();
}
bool PreprocessorSymbols::IsIOS() {
    return Durazi::PlatformUtils::IsOnIosDevice();
}
bool PreprocessorSymbols::IsTvOS() {
    return false;
}
bool PreprocessorSymbols::IsAndroid() {
    return Durazi::PlatformUtils::IsOnAndroidDevice();
}
bool PreprocessorSymbols::IsStandaloneWindows() {
    return Durazi::PlatformUtils::IsOnStandaloneWindowsDevice();
}
PreprocessorSymbols::Switches PreprocessorSymbols::switches;

DeviceUtils::ScreenOrientation DeviceUtils::ScreenOrientationFromDeviceOrientation(int deviceOrientation) {
    auto orientation = ScreenOrientation(deviceOrientation);
    return IsValidScreenOrientation(orientation) ? orientation : ScreenOrientation::Unknown;
}
bool DeviceUtils::IsValidScreenOrientation(ScreenOrientation orientation) {
    return orientation >= ScreenOrientation::Portrait && orientation <= ScreenOrientation::LandscapeRight;
}

}  // namespace Lumora
