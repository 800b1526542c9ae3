#include "game/content/asset_cache.h"

#include "game/content/config/game_configs_manager.h"

template struct engine::Registered<Durazi::AddressableAssetManager>;
template struct engine::Registered<Durazi::AddressableGroupMarker>;
template struct engine::Registered<Durazi::AddressableDependencyManager>;

namespace Durazi {

bool AddressableAssetManager::IsValid(const std::string& key) {
    return engine::Content().Has(key);
}

engine::Task<engine::Asset<engine::Object>> AddressableAssetManager::Load(engine::Address<engine::Clip> address) {
    co_return co_await engine::LoadClip(engine::Content().PathOf(address.name));
}

void AddressableAssetManager::LoadMainSceneSpriteToCache(const engine::Address<engine::Texture>& sprite) {
    if (!IsValid(sprite.name) || mainSceneSpriteByKey_.contains(sprite.name)) return;
    mainSceneSpriteByKey_.emplace(sprite.name, engine::Content().Load<engine::Texture>(sprite.name));
}

engine::Asset<engine::Texture> AddressableAssetManager::GetCachedMainSceneSprite(
    const engine::Address<engine::Texture>& sprite) {
    LoadMainSceneSpriteToCache(sprite);
    auto found = mainSceneSpriteByKey_.find(sprite.name);
    return found == mainSceneSpriteByKey_.end() ? nullptr : found->second;
}

void AddressableAssetManager::LoadAllMusicJacketsToCache() {
    for (auto& song : GameConfigsManager::Instance()->musicMenuData.allMusicInfos) {
        LoadMainSceneSpriteToCache(song->musicJacketAddress);
        if (song->overrideCatchJacket) LoadMainSceneSpriteToCache(song->catchMusicJacketAddress);
    }
}

engine::Task<engine::Asset<engine::Clip>> AddressableAssetManager::GetMusicPreviewAudioClipHandle(
    engine::Address<engine::Clip> address) {
    return engine::LoadClip(engine::Content().PathOf(address.name));
}

}  // namespace Durazi
