/*
 * Holds dewarp settings as text by property and carries them between three places: the config map,
 * a file for each level, and the fisheye camera's properties. Loading or resetting changes only
 * the map; ApplyIfCapable has to follow for the camera to get it, and SaveConfig for the file.
 * Switching and applying first ask IsReady, so without a fisheye camera they do nothing, while the
 * map and the files still work.
 */
#include "game/devtools/tools/dewarp_module_sysprop.h"

#include "engine/async/service.h"
#include "engine/base/log.h"
#include "engine/objects/json.h"
#include "game/tracking/camera/fisheye_camera.h"
#include "game/tracking/text_files.h"

namespace Lumora {

using enum DewarpProperty;

static const std::string folder = "DewarpModuleSysprop";

static std::string GetDataKey(DewarpModuleSysprop::ConfigLevel level) {
    return level == DewarpModuleSysprop::ConfigLevel::Game ? "game_dewarp_config" : "user_dewarp_config";
}

// ---- their text

namespace {

struct KeyValuePair {
    std::string Key, Value;
    void Fields(engine::FieldList& f) { FIELDS(f, Key, Value); }
};
struct DewarpPropertySerializer {
    std::vector<KeyValuePair> list;
    void Fields(engine::FieldList& f) { FIELDS(f, list); }
};

// Properties are written by name, not by number, so a saved file keeps its meaning if the enum is
// reordered.
std::string ToText(const std::map<DewarpProperty, std::string>& values) {
    DewarpPropertySerializer all;
    for (auto& [property, value] : values) all.list.push_back({std::string(SyspropName(property)), value});
    return engine::ToJson(all, engine::JsonStyle::Indented);
}

}  // namespace

// ---- the module

DewarpModuleSysprop& DewarpModuleSysprop::Instance() {
    return engine::Service<DewarpModuleSysprop>();
}

// Enable and ApplyIfCapable do nothing while no camera is ready, but the defaults are filled in
// either way.
DewarpModuleSysprop::DewarpModuleSysprop() {
    Enable();
    ResetDefaultConfig();
    ApplyIfCapable();
}

void DewarpModuleSysprop::ResetDefaultConfig() {
    static const std::map<DewarpProperty, std::string> defaults{
        {UseDewarp, "true"},
        {Radius, "2370"},
        {Pan, "0"},
        {Tilt, "0"},
        {Mirror, "0"},
        {Shx, "0"},
        {Shy, "0"},
        {Pitch, "0"},
        {Yaw, "0"},
        {Roll, "0"},
        {Fov, "140"},
        {Zoom, "1.0"},
        {StrengthHor, "1.0"},
        {StrengthVer, "1.0"},
        {MeshPath, ""},
        {OffsetX, "0"},
        {FisheyeFov, "180"},
        {OffsetY, "-100"},
        {DewarpProperty::DewarpMode, std::string(ToEnumString(Lumora::DewarpMode::Param))}};
    // Overwrites just the listed properties; others that a file brought in stay.
    for (auto& [property, value] : defaults) config[property] = value;
}

void DewarpModuleSysprop::SetProperty(DewarpProperty key, const std::string& value) {
    if (FisheyeCamera* camera = FindFisheyeCamera()) camera->SetSysprop(key, value);
}
std::string DewarpModuleSysprop::GetProperty(DewarpProperty key, const std::string& fallback) const {
    const FisheyeCamera* camera = FindFisheyeCamera();
    // Without a camera the fallback isn't used either, so IsReady is false.
    return camera ? camera->GetSysprop(key, fallback) : "";
}
bool DewarpModuleSysprop::IsReady() const {
    return GetProperty(Ready, "") == "true";
}

void DewarpModuleSysprop::SetEnabled(bool isEnabled) {
    // Returns before config is touched, so a call with no ready camera doesn't change what
    // SaveConfig would write.
    if (!IsReady()) return;
    const std::string yes = isEnabled ? "true" : "false", no = isEnabled ? "false" : "true";
    config[UseDewarp] = yes;
    SetProperty(UseDewarp, yes);
    SetProperty(Linear, no);
    SetProperty(DPTZ, yes);
}

void DewarpModuleSysprop::ApplyIfCapable() {
    if (!IsReady()) return;
    ApplyConfig(UseDewarp);
    ApplyConfig(DewarpProperty::DewarpMode);
    // Param mode sends the single angles and strengths, any other mode the mesh path; the radius
    // and offsets go out in both cases.
    if (config[DewarpProperty::DewarpMode] == ToEnumString(Lumora::DewarpMode::Param))
        for (DewarpProperty property :
             {Pan, Tilt, Mirror, Shx, Shy, Pitch, Yaw, Roll, Fov, Zoom, StrengthHor, StrengthVer, FisheyeFov})
            ApplyConfig(property);
    else
        ApplyConfig(MeshPath);
    for (DewarpProperty property : {Radius, OffsetX, OffsetY}) ApplyConfig(property);
    // Must stay last, so that the camera finds the new values in place. An unset Regen reads as
    // "0" and becomes "1"; the next call sets "0" again.
    SetProperty(Regen, GetProperty(Regen, "0") == "0" ? "1" : "0");  // any change makes the camera look at the others
    engine::LogInfo("{0}", GetSyspropAsJson());
}

// ---- files

void DewarpModuleSysprop::LoadConfig(ConfigLevel level) {
    const std::optional<std::string> text = SaveLoadUtils::Load(folder, GetDataKey(level));
    if (!text) return engine::LogInfo("{0}: No Saved Dewarp Config", folder);
    engine::LogInfo("{0}: Load App Config {1}", folder, engine::EnumName(level));
    engine::LogInfo("{0}", *text);
    // FromJson reads the whole text before the first assignment, so text that doesn't parse leaves
    // config as it was.
    try {
        for (auto& [key, value] : engine::FromJson<DewarpPropertySerializer>(*text).list)
            config[FromSyspropName(key)] = value;
    } catch (const engine::ParseError& error) {
        engine::LogError("{0}: {1} is damaged: {2}", folder, GetDataKey(level), error.what());
    }
}

void DewarpModuleSysprop::SaveConfig(ConfigLevel level) const {
    const std::string text = ToText(config);
    engine::LogInfo("{0}:Saved Dewarp Config {1}", folder, engine::EnumName(level));
    engine::LogInfo("{0}", text);
    SaveLoadUtils::Save(text, folder, GetDataKey(level));
}

// Deletes the file only; config keeps its values until ResetDefaultConfig.
void DewarpModuleSysprop::ClearConfig(ConfigLevel level) {
    SaveLoadUtils::Delete(folder, GetDataKey(level));
}

// Reads from the camera, not from config, so the log shows what it holds after an apply.
std::string DewarpModuleSysprop::GetSyspropAsJson() const {
    std::map<DewarpProperty, std::string> values;
    for (int i = 0; i <= int(UNKOWN); ++i) values[DewarpProperty(i)] = GetProperty(DewarpProperty(i), "");
    return ToText(values);
}

}  // namespace Lumora
