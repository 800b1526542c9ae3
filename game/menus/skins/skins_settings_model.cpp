#include "game/content/of_mode.h"
#include "game/menus/skins/skins_settings_view.h"
#include "game/playerdata/analytics_events.h"
#include "game/playerdata/records/player_preference.h"

namespace Durazi {

using ViewModel = SkinsSettingsView::ViewModel;
using Skins = AnalyticsManagerSkinSystem;

ViewModel::ViewModel(PlayerDataManager& playerDataManager, const SkinsSettingsConfigs& configs)
    : selectedGameModeProperty(playerDataManager.appViewState.selectedGameMode) {
    avatarTypeP1Property.Set(playerDataManager.avatarType.Get());
    hatSkinTypeP1Property.Set(IndexFromEnumType(playerDataManager.hatSkinType.Get(), configs.Hats()));
    faceSkinTypeP1Property.Set(IndexFromEnumType(playerDataManager.faceSkinType.Get(), configs.Faces()));

    PlayerPreference& preference = playerDataManager.PlayerPreference();
    preference.TellPlayersApart(playerDataManager.avatarType.Get());
    avatarTypeP2Property.Set(preference.avatarTypeP2);
    hatSkinTypeP2Property.Set(IndexFromEnumType(preference.hatTypeP2, configs.Hats()));
    faceSkinTypeP2Property.Set(IndexFromEnumType(preference.faceTypeP2, configs.Faces()));

    catchDisplayP1Property.Set(int(preference.catchStickFigureConfig));
    catchDisplayP2Property.Set(int(preference.catchStickFigureConfigP2));
    catchBackgroundStyleProperty.Set(preference.catchOverrideScene);
    catchSceneTypeProperty.Set(IndexFromEnumType(preference.catchSceneType, configs.CatchScenes()));
    catchBackgroundBrightnessProperty.Set(preference.catchBackgroundBrightness);

    slashDisplayP1Property.Set(int(preference.slashStickFigureConfig));
    slashDisplayP2Property.Set(int(preference.slashStickFigureConfigP2));
    slashBackgroundStyleProperty.Set(preference.slashOverrideScene);
    slashSceneTypeProperty.Set(IndexFromEnumType(preference.slashSceneType, configs.SlashScenes()));
    slashBackgroundBrightnessProperty.Set(preference.slashBackgroundBrightness);
    slashPlayerViewConfigProperty.Set(int(preference.slashPlayerViewConfig));
}

// ---- by mode

engine::Property<int>& ViewModel::GetBackgroundStyleProperty(GameModeType gameModeType) {
    return OfMode(gameModeType, catchBackgroundStyleProperty, slashBackgroundStyleProperty);
}
engine::Property<int>& ViewModel::GetSceneTypeProperty(GameModeType gameModeType) {
    return OfMode(gameModeType, catchSceneTypeProperty, slashSceneTypeProperty);
}
engine::Property<float>& ViewModel::GetBackgroundBrightnessProperty(GameModeType gameModeType) {
    return OfMode(gameModeType, catchBackgroundBrightnessProperty, slashBackgroundBrightnessProperty);
}
engine::Property<int>& ViewModel::GetPlayer1DisplayProperty(GameModeType gameModeType) {
    return OfMode(gameModeType, catchDisplayP1Property, slashDisplayP1Property);
}
engine::Property<int>& ViewModel::GetPlayer2DisplayProperty(GameModeType gameModeType) {
    return OfMode(gameModeType, catchDisplayP2Property, slashDisplayP2Property);
}

// ---- saving

void SkinsSettingsView::CommitPlayer1(PlayerDataManager& playerDataManager, AvatarType avatar, HatSkinType hat,
                                      FaceSkinType face) {
    const bool isNewAvatar = avatar != playerDataManager.avatarType.Get();
    const bool isNewHat = hat != playerDataManager.hatSkinType.Get();
    const bool isNewFace = face != playerDataManager.faceSkinType.Get();
    if (isNewAvatar) Skins::TrackSkinPickAvatar(avatar);
    if (isNewHat) Skins::TrackSkinPickHat(hat);
    if (isNewFace) Skins::TrackSkinPickFace(face);
    if (isNewAvatar || isNewHat || isNewFace) playerDataManager.SetSkinOptions(avatar, hat, face);
}

void ViewModel::Commit(PlayerDataManager& playerDataManager, const SkinsSettingsConfigs& configs) const {
    CommitPlayer1(playerDataManager, avatarTypeP1Property.Get(),
                  EnumTypeFromIndex(hatSkinTypeP1Property.Get(), configs.Hats()),
                  EnumTypeFromIndex(faceSkinTypeP1Property.Get(), configs.Faces()));

    PlayerPreference& preference = playerDataManager.PlayerPreference();
    preference.avatarTypeP2 = avatarTypeP2Property.Get();
    preference.hatTypeP2 = EnumTypeFromIndex(hatSkinTypeP2Property.Get(), configs.Hats());
    preference.faceTypeP2 = EnumTypeFromIndex(faceSkinTypeP2Property.Get(), configs.Faces());

    using CatchFigure = PlayerPreference::CatchStickFigureConfig;
    preference.catchStickFigureConfig = CatchFigure(catchDisplayP1Property.Get());
    preference.catchStickFigureConfigP2 = CatchFigure(catchDisplayP2Property.Get());
    preference.catchOverrideScene = catchBackgroundStyleProperty.Get() == 1;
    const CatchSceneType catchScene = EnumTypeFromIndex(catchSceneTypeProperty.Get(), configs.CatchScenes());
    if (std::exchange(preference.catchSceneType, catchScene) != catchScene) Skins::TrackSkinPickCatchScene(catchScene);
    preference.catchBackgroundBrightness = catchBackgroundBrightnessProperty.Get();

    using SlashFigure = PlayerPreference::SlashStickFigureConfig;
    preference.slashStickFigureConfig = SlashFigure(slashDisplayP1Property.Get());
    preference.slashStickFigureConfigP2 = SlashFigure(slashDisplayP2Property.Get());
    preference.slashOverrideScene = slashBackgroundStyleProperty.Get() == 1;
    const SlashSceneType slashScene = EnumTypeFromIndex(slashSceneTypeProperty.Get(), configs.SlashScenes());
    if (std::exchange(preference.slashSceneType, slashScene) != slashScene) Skins::TrackSkinPickSlashScene(slashScene);
    preference.slashBackgroundBrightness = slashBackgroundBrightnessProperty.Get();
    preference.slashPlayerViewConfig = PlayerPreference::SlashPlayerViewConfig(slashPlayerViewConfigProperty.Get());

    playerDataManager.SavePlayerPreference();
}

}  // namespace Durazi
