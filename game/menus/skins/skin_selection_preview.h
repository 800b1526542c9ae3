// A small stage of its own on the skin pages: a character in a world, through the cameras of a play. A picture on the
// page shows what they see.
#pragma once
#include "engine/objects/scene.h"
#include "game/content/config/music_info.h"

namespace engine {
class Camera;
class RawImage;
class Texture;
}  // namespace engine

namespace Durazi {

class CatchCameraSet;
class GameplayAvatarPreviewManager;
class GameplaySceneManager;
class SlashCameraSet;

class SkinSelectionPreviewManager final : public engine::Component {
public:
    engine::Asset<SlashCameraSet> slashCameraSetTemplate;
    engine::Asset<CatchCameraSet> catchCameraSetTemplate;
    engine::Ref<GameplaySceneManager> gameplaySceneManager;
    engine::Ref<GameplayAvatarPreviewManager> avatarPreviewManager;
    int referenceWidth = 975, referenceHeight = 750;  // pixels
    void Fields(engine::FieldList&) override;
    void OnDestroy() override;

    // The stage follows these settings; those that aren't there stay as the camera set has them. They outlive it.
    struct Settings {
        const engine::Property<int>* slashPlayerView = nullptr;
        const engine::Property<float>*slashBrightness = nullptr, *catchBrightness = nullptr;
        const engine::Property<int>* display = nullptr;  // character or simple figure
    };
    void Initialize(GameModeType aGameModeType, engine::RawImage& aPreviewImage, const Settings& settings);
    void SetActiveForAllCameras(bool value);  // all that they would see rests with them

    GameplaySceneManager& SceneManager() const { return *gameplaySceneManager; }
    GameplayAvatarPreviewManager& AvatarPreviewManager() const { return *avatarPreviewManager; }
    const engine::Ref<engine::Camera>& CurrentBackgroundCamera() const { return backgroundCamera_; }

private:
    std::vector<engine::Ref<engine::Camera>> previewCameras_;
    engine::Ref<engine::Camera> backgroundCamera_;
};

}  // namespace Durazi
