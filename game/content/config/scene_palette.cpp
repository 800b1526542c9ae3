#include "game/content/config/scene_palette.h"

#include "engine/async/combine.h"
#include "engine/graphics/material.h"
#include "game/content/asset_cache.h"

template struct engine::Registered<Durazi::SceneColorPaletteLevelBasedGroup>;

namespace Durazi {

engine::Asset<engine::Material> SceneColorPalette::GetMaterial(MaterialType type) const {
    return AddressableAssetManager::Instance()->GetAssetCache(materialByType[type]);
}
engine::Task<> SceneColorPalette::LoadAllMaterials() const {
    std::vector<engine::Task<>> loads;
    for (auto& address : materialByType.Values())
        if (!address.name.empty())
            loads.push_back(AddressableAssetManager::Instance()->LoadAssetToCacheIfNeeded(address));
    return engine::WhenAll(std::move(loads));
}
void SceneColorPalette::UnloadAllMaterials() const {
    for (auto& address : materialByType.Values())
        AddressableAssetManager::Instance()->UnloadAssetFromCacheIfPossible(address);
}

const SceneColorPalette* SceneColorPaletteLevelBasedGroup::Find(SceneLevelType level) const {
    auto& palette = colorPaletteByLevel[level];
    return palette ? &*palette : nullptr;
}
engine::Task<> SceneColorPaletteLevelBasedGroup::LoadAllMaterials() const {
    std::vector<engine::Task<>> loads;
    for (auto& palette : colorPaletteByLevel.Values())
        if (palette) loads.push_back(palette->LoadAllMaterials());
    return engine::WhenAll(std::move(loads));
}
void SceneColorPaletteLevelBasedGroup::UnloadAllMaterials() const {
    for (auto& palette : colorPaletteByLevel.Values())
        if (palette) palette->UnloadAllMaterials();
}

}  // namespace Durazi
