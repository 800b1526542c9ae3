// How a console's camera is to straighten its picture: kept in two files, and written to its system properties. Only
// tools use it; the game steers the camera by its IDewarpModule.
#pragma once
#include "game/tracking/camera/camera_source.h"

namespace Lumora {

class DewarpModuleSysprop {
public:
    enum class ConfigLevel { Game, User };

    static DewarpModuleSysprop& Instance();
    DewarpModuleSysprop();

    std::map<DewarpProperty, std::string> config;  // as the properties have them: "140", "param", "true"

    void ResetDefaultConfig();
    // These reach a camera that has such properties and is ready for them.
    void Enable() { SetEnabled(true); }
    void Disable() { SetEnabled(false); }
    void ApplyIfCapable();

    void LoadConfig(ConfigLevel level);  // what the file doesn't name keeps its value
    void SaveConfig(ConfigLevel level) const;
    void ClearConfig(ConfigLevel level);
    std::string GetSyspropAsJson() const;

private:
    bool IsReady() const;
    void SetEnabled(bool isEnabled);
    void SetProperty(DewarpProperty key, const std::string& value);
    std::string GetProperty(DewarpProperty key, const std::string& fallback) const;
    void ApplyConfig(DewarpProperty key) { SetProperty(key, config[key]); }
};

}  // namespace Lumora
