// The colours of a world behind the notes: each part of a song has its own.
#pragma once
#include "engine/async/task.h"
#include "game/core/enum_dictionary.h"

namespace engine {
class Material;
}

namespace Durazi {

enum class SceneLevelType { LevelX = -1, Level0, Level1, Level2 };  // moments of a song, told by its chart

struct SceneColorPalette {
    enum class ColorType { Base, Fog, Light, Plane, AmbientDeprecated };
    enum class MaterialType { BackgroundSphere, Globe };

    engine::vec4 ambientColorHdr{.2f, .2f, .2f, 1};
    EnumDictionary<ColorType, engine::vec4> colorByType;
    EnumDictionary<MaterialType, engine::Address<engine::Material>> materialByType;  // a type may have none

    engine::vec4 GetColor(ColorType type) const { return colorByType[type]; }
    engine::vec4 GetAmbientColor() const { return ambientColorHdr; }
    engine::Asset<engine::Material> GetMaterial(MaterialType type) const;  // loaded before, or null
    engine::Task<> LoadAllMaterials() const;                               // to the app-wide cache
    void UnloadAllMaterials() const;
    void Fields(engine::FieldList& f) { FIELDS(f, ambientColorHdr, colorByType, materialByType); }
};

class SceneColorPaletteLevelBasedGroup final : public engine::Object {
public:
    EnumDictionary<SceneLevelType, std::optional<SceneColorPalette>> colorPaletteByLevel;

    const SceneColorPalette* Find(SceneLevelType level) const;  // null: the level has none
    engine::Task<> LoadAllMaterials() const;
    void UnloadAllMaterials() const;
    void Fields(engine::FieldList& f) override { FIELDS(f, colorPaletteByLevel); }
};

}  // namespace Durazi
