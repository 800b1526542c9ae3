// What the game tells about itself: version, build, links, credits, news, colours of badges and grades.
#pragma once
#include <set>

#include "engine/graphics/gradient.h"
#include "game/content/config/gameplay_config.h"
#include "game/content/edition_behaviour.h"
#include "game/core/enum_dictionary.h"
#include "game/platform/build_info.h"

namespace Durazi {

// Links to legal texts are kept both as single strings and per platform category; the accessors
// read the per-category ones.
class ContactInfoConfig final : public engine::Object {
public:
    struct ExternalURL {
        std::string url;
        engine::Asset<engine::Texture> qrCode;
        void Fields(engine::FieldList& f);
    };
    std::string iOSEmail, androidEmail, steamEmail, macOSEmail;
    std::string discord, facebook, instagram, twitter, youtube;
    std::string termsOfService, privacyPolicy;
    engine::Asset<engine::Texture> termsOfServiceQrCode, privacyPolicyQrCode;
    EnumDictionary<PlatformCategory, ExternalURL> termsOfUseDict, privacyPolicyDict;

    // The category is asked for at the call, so callers need not pass a platform. The reference
    // leads into the dictionary and must not outlive this object.
    const ExternalURL& TermsOfUse() const { return termsOfUseDict[EditionBehaviour::GetPlatformCategory()]; }
    const ExternalURL& PrivacyPolicy() const { return privacyPolicyDict[EditionBehaviour::GetPlatformCategory()]; }
    void Fields(engine::FieldList&) override;
};

// Song credits build these too, setting isSmallText for a description and leaving useDefaultFont
// false.
struct CreditsLineConfig {
    bool isSmallText = false;
    std::string line;
    bool useDefaultFont = false;
    void Fields(engine::FieldList& f) { FIELDS(f, isSmallText, line, useDefaultFont); }
};
// The common form of stored credits and of those made from songs, so that one display can take
// both.
struct CreditsConfigSection {
    std::string title;
    std::vector<CreditsLineConfig> lines;
    bool useDefaultFont = false;
    void Fields(engine::FieldList& f) { FIELDS(f, title, lines, useDefaultFont); }
};
class CreditsConfig final : public engine::Object {
public:
    std::vector<CreditsConfigSection> sections;
    void Fields(engine::FieldList&) override;
};

// Keeps credits by song instead of by line, which lets them be cut down to the included songs
// before they become ordinary credits sections.
class MusicCreditsConfig final : public engine::Object {
public:
    struct MusicCredit {
        // musicId serves as the filter and does not reach the finished credits; title and
        // description become a line each.
        std::string musicId, title, description;
        void Fields(engine::FieldList& f) { FIELDS(f, musicId, title, description); }
    };
    struct MusicCreditSection {
        std::string title;
        std::vector<MusicCredit> songs;
        void Fields(engine::FieldList& f) { FIELDS(f, title, songs); }
    };
    std::vector<MusicCreditSection> sections;
    // Of the songs that are in the game; a section without any is left out.
    std::vector<CreditsConfigSection> CreateCreditsSections(const std::set<std::string>& includedMusicIds) const;
    void Fields(engine::FieldList&) override;
};

enum class WhatsNewPageItemType { Title, Date, Paragraph, AlbumArtList, Banner, Link, LinkShop };
// One flat struct for all the item types: type tells the kind, and fields that a kind has no use
// for can stay at their empty defaults.
struct WhatsNewPageItem {
    WhatsNewPageItemType type = WhatsNewPageItemType::Title;
    TextKey localizationKey;
    std::string dateString;
    std::vector<std::string> imageIds;
    TextKey localizationKeyForLink;
    std::string shopItemId;
    void Fields(engine::FieldList& f) {
        FIELDS(f, type, localizationKey, dateString, imageIds, localizationKeyForLink, shopItemId);
    }
};
struct WhatsNewPageConfig {
    std::string version;
    TextKey titleLocalizationKey;
    std::vector<WhatsNewPageItem> items;
    void Fields(engine::FieldList& f) { FIELDS(f, version, titleLocalizationKey, items); }
};
class WhatsNewConfig final : public engine::Object {
public:
    struct ImageItem {
        std::string id, version;
        engine::Address<engine::Texture> spriteAddress;
        void Fields(engine::FieldList& f);
    };
    // The order is a rule for whoever adds a page: LatestPageVersion reads the front without
    // comparing versions.
    std::vector<WhatsNewPageConfig> pages;  // newest first
    std::vector<ImageItem> images;
    // Gives an empty string when there are no pages, so callers need no check before the call.
    std::string LatestPageVersion() const { return pages.empty() ? "" : pages.front().version; }
    void Fields(engine::FieldList&) override;
};

enum class SongAchievement { Tier1Combo, Tier2Combo, FullCombo, AllPerfect, Clear };

class AchievementColorPresetAsset final : public engine::Object {
public:
    enum class LineState { Single, Double };
    // One entry per achievement is enough: with two for the same one, GetColorScheme returns the
    // earlier.
    struct AchievementColorScheme {
        SongAchievement achievement = SongAchievement::Tier1Combo;
        LineState lineState = LineState::Single;
        bool useBg = false;
        engine::Gradient bgGradientPreset;
        // A rotation of 90 therefore runs from bottom to top.
        float bgGradientRotation = 0;  // degrees, counter-clockwise; 0: from left to right
        void Fields(engine::FieldList& f) {
            FIELDS(f, achievement, lineState, useBg, bgGradientPreset, bgGradientRotation);
        }
    };
    std::vector<AchievementColorScheme> achievementColorSchemes;
    // Points into achievementColorSchemes, so the result must not be kept across a change to that
    // vector.
    const AchievementColorScheme* GetColorScheme(SongAchievement achievement) const;  // or null
    void Fields(engine::FieldList&) override;
};

class GradeColorPresetAsset final : public engine::Object {
public:
    struct GradeColorPair {
        GameStatsGrade grade = GameStatsGrade::None;
        // The default equals what GetGradeColor returns for a grade without a pair, so a caller
        // cannot tell an unset colour from a missing entry.
        engine::vec4 color{0};
        void Fields(engine::FieldList& f) { FIELDS(f, grade, color); }
    };
    std::vector<GradeColorPair> gradeColorPairs;
    engine::vec4 GetGradeColor(GameStatsGrade grade) const;  // all zero when there is none
    void Fields(engine::FieldList&) override;
};

class ProfilePicItemDatabase final : public engine::Object {
public:
    struct ProfilePicItem {
        std::string itemId;
        engine::Address<engine::Texture> spriteAddress;
        // Independent of the place in the list: GetItem takes the front item as its default
        // whatever this number says.
        int sortOrderInSelectionView = 0;
        void Fields(engine::FieldList& f);
    };
    // The order matters, since the front item stands in for an empty or unknown id.
    std::vector<ProfilePicItem> profilePicIdItems;
    const ProfilePicItem* GetItem(
        const std::string& pictureId) const;  // the first one when unknown; null: there are none
    engine::Asset<engine::Texture> GetProfileSprite(const std::string& pictureId) const;
    void Fields(engine::FieldList&) override;
};

class ProfileDefaultNameDatabase final : public engine::Object {
public:
    std::vector<std::string> names;
    void Fields(engine::FieldList&) override;
};

// Starts a play directly, for tests.
class PresetSceneTransitionDataForTesting final : public engine::Object {
public:
    BeatmapDifficulty selectedDifficulty = BeatmapDifficulty::Easy;
    GameplayConfig gameplayConfig;
    void Fields(engine::FieldList&) override;
};

}  // namespace Durazi
