/*
 * Names the fields of the configuration objects for the engine and answers lookups on them. The
 * colour and picture lookups scan a list and take the first match, but differ when nothing fits: a
 * null pointer, a zero colour or the first picture. Song credits are filtered by the ids of the
 * included songs and reshaped into the sections that CreditsConfig also uses.
 */
#include "game/content/config/app_info.h"

#include "engine/graphics/texture.h"
#include "game/content/asset_cache.h"

template struct engine::Registered<Durazi::ContactInfoConfig>;
template struct engine::Registered<Durazi::CreditsConfig>;
template struct engine::Registered<Durazi::MusicCreditsConfig>;
template struct engine::Registered<Durazi::WhatsNewConfig>;
template struct engine::Registered<Durazi::AchievementColorPresetAsset>;
template struct engine::Registered<Durazi::GradeColorPresetAsset>;
template struct engine::Registered<Durazi::ProfilePicItemDatabase>;
template struct engine::Registered<Durazi::ProfileDefaultNameDatabase>;
template struct engine::Registered<Durazi::PresetSceneTransitionDataForTesting>;

namespace Durazi {

void ContactInfoConfig::ExternalURL::Fields(engine::FieldList& f) {
    FIELDS(f, url, Optional(qrCode));
}
void ContactInfoConfig::Fields(engine::FieldList& f) {
    FIELDS(f, iOSEmail, androidEmail, steamEmail, macOSEmail, discord, facebook, instagram, twitter, youtube,
           termsOfService, Optional(termsOfServiceQrCode), privacyPolicy, Optional(privacyPolicyQrCode), termsOfUseDict,
           privacyPolicyDict);
}

void CreditsConfig::Fields(engine::FieldList& f) {
    FIELDS(f, sections);
}
void MusicCreditsConfig::Fields(engine::FieldList& f) {
    FIELDS(f, sections);
}
std::vector<CreditsConfigSection> MusicCreditsConfig::CreateCreditsSections(
    const std::set<std::string>& includedMusicIds) const {
    std::vector<CreditsConfigSection> all;
    for (auto& section : sections) {
        CreditsConfigSection credits{.title = section.title, .lines = {}};
        for (auto& song : section.songs) {
            // An included song becomes two lines, its title and then its description in small
            // text, so a section with one included song out of three yields two lines.
            if (!includedMusicIds.contains(song.musicId)) continue;
            credits.lines.push_back({.line = song.title});
            credits.lines.push_back({.isSmallText = true, .line = song.description});
        }
        // Keeps out a heading with no songs under it. The section can be moved from because the
        // next turn of the loop makes a new one.
        if (!credits.lines.empty()) all.push_back(std::move(credits));
    }
    return all;
}

void WhatsNewConfig::ImageItem::Fields(engine::FieldList& f) {
    FIELDS(f, id, version, spriteAddress);
}
void WhatsNewConfig::Fields(engine::FieldList& f) {
    FIELDS(f, pages, images);
}

void AchievementColorPresetAsset::Fields(engine::FieldList& f) {
    FIELDS(f, achievementColorSchemes);
}
const AchievementColorPresetAsset::AchievementColorScheme* AchievementColorPresetAsset::GetColorScheme(
    SongAchievement achievement) const {
    auto found = std::ranges::find(achievementColorSchemes, achievement, &AchievementColorScheme::achievement);
    // The end iterator must not be dereferenced, hence the test before taking the address.
    return found == achievementColorSchemes.end() ? nullptr : &*found;
}

void GradeColorPresetAsset::Fields(engine::FieldList& f) {
    FIELDS(f, gradeColorPairs);
}
engine::vec4 GradeColorPresetAsset::GetGradeColor(GameStatsGrade grade) const {
    auto found = std::ranges::find(gradeColorPairs, grade, &GradeColorPair::grade);
    return found == gradeColorPairs.end() ? engine::vec4(0) : found->color;
}

void ProfilePicItemDatabase::ProfilePicItem::Fields(engine::FieldList& f) {
    FIELDS(f, itemId, spriteAddress, sortOrderInSelectionView);
}
void ProfilePicItemDatabase::Fields(engine::FieldList& f) {
    FIELDS(f, profilePicIdItems);
}
const ProfilePicItemDatabase::ProfilePicItem* ProfilePicItemDatabase::GetItem(const std::string& pictureId) const {
    // Has to come first, as front() on an empty vector is undefined.
    if (profilePicIdItems.empty()) return nullptr;
    auto found = std::ranges::find(profilePicIdItems, pictureId, &ProfilePicItem::itemId);
    // An empty id goes straight to the first picture, even if some item has an empty itemId.
    return pictureId.empty() || found == profilePicIdItems.end() ? &profilePicIdItems.front() : &*found;
}
engine::Asset<engine::Texture> ProfilePicItemDatabase::GetProfileSprite(const std::string& pictureId) const {
    auto* item = GetItem(pictureId);
    auto& cache = AddressableAssetManager::Instance();
    // GetItem falls back to the first picture, so an unknown id still has a sprite to ask for. The
    // null branch is for an empty list or an absent asset manager.
    return item && cache ? cache->GetCachedMainSceneSprite(item->spriteAddress) : nullptr;
}

void ProfileDefaultNameDatabase::Fields(engine::FieldList& f) {
    FIELDS(f, names);
}
void PresetSceneTransitionDataForTesting::Fields(engine::FieldList& f) {
    FIELDS(f, selectedDifficulty, gameplayConfig);
}

}  // namespace Durazi
