// A picture of the player for analytics: progress, balances and choices at one moment.
#pragma once
#include "game/platform/analytics_values.h"
#include "game/playerdata/records/player_preference.h"

namespace Durazi {

// Holds copies, so a later change to the player doesn't show in it. A new member needs a place
// here, a value at the same place in GetUserAnalyticsProfile, and an entry in Fields, without
// which it isn't sent.
struct UserAnalyticsProfile {
    std::string appVersion;
    int numStars = 0, expCount = 0, gemCount = 0;
    // Floats and not doubles, as ValueOf reads real members as floats.
    float todayCalories = 0, totalPlayedTime = 0, lifeTimeCalories = 0;
    std::string selectedLocaleName;
    int totalSongBoxUnlocked = 0;  // of all difficulties
    int redeemedStarStandardBlocksCount = 0;
    int clearedChapterCount = 0, playedBookCount = 0;
    DeviceCapabilityTier deviceCapabilityTier{};
    DeviceSetupHeightOption deviceSetupHeightOption{};
    PlayerPreference::CatchStickFigureConfig catchPlayerDisplay{};
    PlayerPreference::SlashStickFigureConfig slashPlayerDisplay{};
    int catchGameCount = 0, slashGameCount = 0;
    float catchNoteSpeed = 0, slashNoteSpeed = 0, slashNoteDistance = 0;
    int dailyRewardRedemptionCount = 0, gemsSpent = 0, freeGemsGained = 0;
    AvatarType avatarType{};
    std::string profileName, profilePicId;
    SortType userLastSortType{};
    OrderType userLastOrderType{};
    bool userUsedSort = false, userUsedOrder = false;
    GraphicsQualityTier graphicsQualityTier{};
    VisualEffectsTier visualEffectsTier{};
    CameraPreviewVisibility cameraPreviewVisibility{};
    bool enableTiltCheck = false, enableInGameWarning = false;
    HatSkinType hatSkinType{};
    FaceSkinType faceSkinType{};
    SlashSceneType slashSceneType{};
    CatchSceneType catchSceneType{};
    float finalRating = 0, catchRating = 0, slashRating = 0;  // as players see them: 6.17

    // GetAnalyticsProperties goes by this list alone. The members listed must be of a form that
    // ValueOf can read: flags, integers, floats, choices and strings.
    void Fields(engine::FieldList& f);  // by the names of their properties
};

// Keeps no state: it maps a finished profile to properties and leaves the sending to the caller.
struct UserAnalyticsProfileAnalyticsExtension {
    // Choices go by their names.
    static Halix::Platform::GameAnalyticsProperties GetAnalyticsProperties(const UserAnalyticsProfile& profile);
};

}  // namespace Durazi
