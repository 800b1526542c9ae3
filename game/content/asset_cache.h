// The app-wide owner of content that several screens share: songs, covers, avatars, note templates.
#pragma once
#include <string>

#include "engine/graphics/texture.h"
#include "engine/sound/clip.h"
#include "game/core/singleton.h"

namespace Durazi {

// Lives as long as the process, so that a cover loaded in the menus is there when the play begins.
// An address without a file is never loaded and never kept.
class AddressableAssetManager final : public Singleton<AddressableAssetManager> {
public:
    // Loads the content unless it is kept already; a second request joins a running one. Fails with the load's error.
    template <class T>
    engine::Task<> LoadAssetToCacheIfNeeded(engine::Address<T> address) {
        if (!IsValid(address.name) || objectByKey_.contains(address.name)) co_return;
        auto running = loading_.find(address.name);
        if (running == loading_.end()) running = loading_.emplace(address.name, Load(address)).first;
        engine::Task<engine::Asset<engine::Object>> load = running->second;
        Running guard{*this, address.name};
        engine::Asset<engine::Object> object = co_await load;
        objectByKey_.emplace(address.name, std::move(object));
    }
    template <class T>
    engine::Asset<T> GetAssetCache(const engine::Address<T>& address) const {  // none while it isn't loaded
        auto found = objectByKey_.find(address.name);
        return found == objectByKey_.end() ? nullptr : std::dynamic_pointer_cast<const T>(found->second);
    }
    template <class T>
    engine::Task<engine::Asset<T>> LoadAndGet(engine::Address<T> address) {
        co_await LoadAssetToCacheIfNeeded(address);
        co_return GetAssetCache(address);
    }
    template <class T>
    void UnloadAssetFromCacheIfPossible(const engine::Address<T>& address) {
        objectByKey_.erase(address.name);
    }

    // The pictures of the menus: loaded at once when first asked for, and all released before a play.
    void LoadMainSceneSpriteToCache(const engine::Address<engine::Texture>& sprite);
    engine::Asset<engine::Texture> GetCachedMainSceneSprite(const engine::Address<engine::Texture>& sprite);
    void LoadAllMusicJacketsToCache();
    void ClearCachedMainSceneSprite() { mainSceneSpriteByKey_.clear(); }

    // Not kept: the caller holds it as long as it wants it.
    engine::Task<engine::Asset<engine::Clip>> GetMusicPreviewAudioClipHandle(engine::Address<engine::Clip> address);

private:
    struct Running {  // forgets a load that has ended, however it ended
        AddressableAssetManager& manager;
        std::string key;
        ~Running() { manager.loading_.erase(key); }
    };
    static bool IsValid(const std::string& key);
    engine::Task<engine::Asset<engine::Object>> Load(engine::Address<engine::Clip> address);  // decoded on the pool
    template <class T>
    engine::Task<engine::Asset<engine::Object>> Load(engine::Address<T> address) {
        co_return engine::Content().Load<T>(address.name);
    }

    std::map<std::string, engine::Asset<engine::Object>> objectByKey_;
    std::map<std::string, engine::Task<engine::Asset<engine::Object>>> loading_;
    std::map<std::string, engine::Asset<engine::Texture>> mainSceneSpriteByKey_;
};

// Stands for a group of content that is there or missing as a whole.
class AddressableGroupMarker final : public engine::Object {
public:
    std::vector<engine::Asset<AddressableGroupMarker>> dependsOn;
    void Fields(engine::FieldList& f) override { FIELDS(f, dependsOn); }
};

// Holds what a scene needs, so that it is loaded with it.
class AddressableDependencyManager final : public engine::Component {
public:
    std::vector<engine::Asset<engine::Object>> dependsOn;
    void Fields(engine::FieldList& f) override { FIELDS(f, dependsOn); }
};

}  // namespace Durazi
