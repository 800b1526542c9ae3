/*
 * Gathers the player's state into one flat profile and passes it on as analytics user properties.
 * UploadUserAnalyticsData starts the chain: GetUserAnalyticsProfile copies values from the
 * account, the reward journey, the preferences and the manager's own properties, then
 * GetAnalyticsProperties walks the table made by Fields, and ValueOf turns each field into an
 * analytics value. The table is thus the one list of what is sent and under which name. Two
 * methods of PlayerDataManager are defined here, next to the profile that they fill and send.
 */
#include "game/playerdata/records/user_analytics_profile.h"

#include "game/content/config/skins.h"
#include "game/core/localization.h"
#include "game/platform/analytics_manager.h"
#include "game/playerdata/player_data_manager.h"

namespace Durazi {

using Halix::Platform::GameAnalyticsProperties;
using Halix::Platform::GameAnalyticsValue;

// The strings are the property names that analytics gets: changing one starts a different
// property, while renaming a member leaves them as they are. A member without an entry isn't sent.
// cameraPreviewVisibility has two entries and goes out under both names.
void UserAnalyticsProfile::Fields(engine::FieldList& f) {
    f("user_app_version", appVersion)("user_star_count", numStars)("user_exp_count", expCount);
    f("user_gem_count", gemCount)("user_today_calories", todayCalories)("user_total_played_time", totalPlayedTime);
    f("user_life_time_calories", lifeTimeCalories)("user_locale", selectedLocaleName);
    f("user_total_song_box_unlocked", totalSongBoxUnlocked);
    f("user_redeemed_star_standard_blocks", redeemedStarStandardBlocksCount);
    f("user_cleared_chapter_count", clearedChapterCount)("user_played_book_count", playedBookCount);
    f("user_device_capability_tier", deviceCapabilityTier)("user_device_setup_height_option", deviceSetupHeightOption);
    f("user_catch_player_display", catchPlayerDisplay)("user_slash_player_display", slashPlayerDisplay);
    f("user_catch_game_count", catchGameCount)("user_slash_game_count", slashGameCount);
    f("user_catch_note_speed", catchNoteSpeed)("user_slash_note_speed", slashNoteSpeed);
    f("user_slash_note_dis", slashNoteDistance);
    f("user_daily_reward_redemption_count", dailyRewardRedemptionCount)("user_gems_spent", gemsSpent);
    f("user_free_gems_gained", freeGemsGained)("user_show_camera", cameraPreviewVisibility);
    f("user_avatar_type", avatarType)("user_profile_name", profileName)("user_profile_pic_id", profilePicId);
    f("user_last_sort_type", userLastSortType)("user_last_order_type", userLastOrderType);
    f("user_used_sort", userUsedSort)("user_used_order", userUsedOrder);
    f("user_graphics_quality", graphicsQualityTier)("user_visual_effects", visualEffectsTier);
    f("user_camera_visibility", cameraPreviewVisibility)("user_enable_tilt", enableTiltCheck);
    f("user_enable_in_game_warning", enableInGameWarning);
    f("user_hat_skin_type", hatSkinType)("user_face_skin_type", faceSkinType);
    f("user_slash_scene_type", slashSceneType)("user_catch_scene_type", catchSceneType);
    f("user_final_rating", finalRating)("user_catch_rating", catchRating)("user_slash_rating", slashRating);
}

// Reads the field through an untyped pointer, so kind must describe what really lies there; the
// casts can't notice a mismatch.
static GameAnalyticsValue ValueOf(const void* field, const engine::Kind& kind) {
    using engine::Kind;
    switch (kind.form) {
        case Kind::Flag:
            return *static_cast<const bool*>(field);
        case Kind::Integer:
            return int(engine::GetInteger(field, kind));
        // A real member has to be a float, because its bytes are read as one.
        case Kind::Real:
            return *static_cast<const float*>(field);
        case Kind::Choice:
            // A choice is sent as the name of its value, so reordering an enum doesn't change what
            // analytics gets, but renaming a value does.
            return std::string(engine::EnumName(kind.choices(), engine::GetInteger(field, kind)));
        // What is left is taken for a string. A member of another form needs its own case before
        // it can join the profile.
        default:
            return *static_cast<const std::string*>(field);
    }
}
GameAnalyticsProperties UserAnalyticsProfileAnalyticsExtension::GetAnalyticsProperties(
    const UserAnalyticsProfile& profile) {
    GameAnalyticsProperties properties;
    // The table describes the type, not one object; In finds the member inside this profile.
    for (auto& field : engine::FieldsOf<UserAnalyticsProfile>().all)
        properties.Add(std::string(field.name), ValueOf(field.In(&profile), *field.kind));
    return properties;
}

UserAnalyticsProfile PlayerDataManager::GetUserAnalyticsProfile() const {
    const PlayerServerData& account = BackendController().playerServerDataProperty.Get();
    // The journey data and, below, the preferences are dereferenced at once, so both must be there
    // before a profile is asked for.
    const RewardJourneyData& journey = *BackendController().rewardJourneyDataProperty.Get();
    const auto& boxes = journey.songBoxUnlockProgresses;
    const Durazi::PlayerPreference& p = *playerPreference_;
    // C++ wants these initializers in the order of the struct's members. Ratings are whole numbers
    // and become floats before the division: a final rating of 1234 over 200 gives 6.17, where
    // integers would give 6, and a catch or slash rating of 617 over 100 gives the same. Without a
    // version config the version is an empty string. The box total counts opened boxes, not
    // shards: 3 easy, 2 normal and 1 hard make 6.
    return {
        .appVersion = appVersionConfig ? appVersionConfig->VersionStringForAnalytics() : "",
        .numStars = account.TotalStars(),
        .expCount = account.Experience(),
        .gemCount = account.CoinCount(),
        .todayCalories = profileData_->TodayCaloriesInLocalTime(),
        .totalPlayedTime = float(account.TotalPlayedTime()),
        .lifeTimeCalories = float(account.LifeTimeCalories()),
        .selectedLocaleName = Localization::Instance().selectedLocale.Get(),
        .totalSongBoxUnlocked = boxes.easy.numOpened + boxes.normal.numOpened + boxes.hard.numOpened,
        .redeemedStarStandardBlocksCount = journey.redeemedStarStandardBlocks.Count(),
        .clearedChapterCount = bookJourneyData.ClearedChapterCount(),
        .playedBookCount = bookJourneyData.PlayedBookCount(),
        .deviceCapabilityTier = p.deviceCapabilityTier,
        .deviceSetupHeightOption = p.miscellaneousPreference.deviceSetupHeightOption,
        .catchPlayerDisplay = p.catchStickFigureConfig,
        .slashPlayerDisplay = p.slashStickFigureConfig,
        .catchGameCount = p.appState.catchGameCount,
        .slashGameCount = p.appState.slashGameCount,
        .catchNoteSpeed = p.catchNoteSpeed,
        .slashNoteSpeed = p.slashNoteSpeed,
        .slashNoteDistance = p.slashNoteDistance,
        .dailyRewardRedemptionCount = p.appState.dailyRewardRedemptionCount,
        .gemsSpent = p.appState.gemsSpent,
        .freeGemsGained = p.appState.freeGemsGained,
        .avatarType = avatarType.Get(),
        .profileName = profilePlayerName.Get(),
        .profilePicId = profilePicId.Get(),
        .userLastSortType = appViewState.selectedSortType.Get(),
        .userLastOrderType = appViewState.selectedOrderType.Get(),
        .userUsedSort = p.appState.hasUsedSortButton,
        .userUsedOrder = p.appState.hasUsedOrderButton,
        .graphicsQualityTier = p.graphicsQualityTier,
        .visualEffectsTier = p.visualEffectsTier,
        .cameraPreviewVisibility = p.cameraPreviewVisibility,
        .enableTiltCheck = p.enableTiltCheck,
        .enableInGameWarning = p.enableInGameWarning,
        .hatSkinType = hatSkinType.Get(),
        .faceSkinType = faceSkinType.Get(),
        .slashSceneType = p.slashSceneType,
        .catchSceneType = p.catchSceneType,
        .finalRating = float(finalRating.Get()) / 200,
        .catchRating = float(catchRating.Get()) / 100,
        .slashRating = float(slashRating.Get()) / 100,
    };
}
// Reads the state afresh at each call and hands over the whole profile, not only what changed
// since the last call.
void PlayerDataManager::UploadUserAnalyticsData() const {
    SetUserProperty(ProductAnalyticsValue(
        UserAnalyticsProfileAnalyticsExtension::GetAnalyticsProperties(GetUserAnalyticsProfile())));
}

}  // namespace Durazi
