#include "game/menus/skins/skin_selection_preview.h"

#include "engine/ui/image.h"
#include "game/character/avatar_preview.h"
#include "game/gameplay/camera_sets.h"
#include "game/playerdata/player_data_manager.h"
#include "game/stage/gameplay_scene.h"

template struct engine::Registered<Durazi::SkinSelectionPreviewManager>;

namespace Durazi {

void SkinSelectionPreviewManager::Fields(engine::FieldList& f) {
    FIELDS(f, slashCameraSetTemplate, catchCameraSetTemplate, gameplaySceneManager, avatarPreviewManager,
           referenceWidth, referenceHeight);
}

void SkinSelectionPreviewManager::Initialize(GameModeType aGameModeType, engine::RawImage& aPreviewImage,
                                             const Settings& settings) {
    const auto take = [this](const CameraSet& cameras) {
        previewCameras_ = cameras.AllCameras();
        backgroundCamera_ = cameras.backgroundCamera;
    };
    if (aGameModeType == GameModeType::Catch) {
        auto& cameras = engine::Instantiate(*catchCameraSetTemplate, GetNode());
        cameras.InitializeForPreview(settings.catchBrightness, settings.display);
        take(cameras);
    } else if (aGameModeType == GameModeType::Slash) {
        auto& cameras = engine::Instantiate(*slashCameraSetTemplate, GetNode());
        cameras.InitializeForPreview(settings.slashPlayerView, settings.slashBrightness, settings.display);
        take(cameras);
    } else {
        throw std::out_of_range("aGameModeType");
    }

    const auto picture = std::make_shared<engine::Texture>(referenceWidth, referenceHeight);
    for (auto& camera : previewCameras_) camera->target = picture;
    aPreviewImage.texture = picture;
    gameplaySceneManager->InitializeForPreview(backgroundCamera_, aGameModeType,
                                               &PlayerDataManager::Instance()->PlayerPreference().enableCameraShake);
    avatarPreviewManager->Initialize(aGameModeType, settings.display);
}
void SkinSelectionPreviewManager::OnDestroy() {
    for (auto& camera : previewCameras_)
        if (camera) camera->target = nullptr;
}

void SkinSelectionPreviewManager::SetActiveForAllCameras(bool value) {
    GetNode().SetActive(value);
}

}  // namespace Durazi
