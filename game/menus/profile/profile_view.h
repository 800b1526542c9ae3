// The player's profile: name and picture, which they can change here, rating, and what they have done so far.
#pragma once
#include "game/content/config/app_info.h"
#include "game/playerdata/player_data_manager.h"
#include "game/shell/view.h"

namespace engine {
class Button;
class Image;
class Text;
}  // namespace engine

namespace Durazi {

class HalixLocalizedString;
class ProfileNameEditingView;
class ProfileProfilePicEditingView;
class ServerLoadingVeil;

// So many charts with one achievement. Where three of them share a line, each gets less room.
class ProfileAchievementCountSection final : public engine::Component {
public:
    struct LineConfig {
        float titleYOffset = 0, iconSize = 0, iconBaselineOffset = 0, countLeftOffset = 0, countFontSize = 0;
        TextKey titleString;
        void Fields(engine::FieldList& f) {
            FIELDS(f, titleYOffset, iconSize, iconBaselineOffset, countLeftOffset, countFontSize, titleString);
        }
    };
    engine::Ref<engine::Node> titleTransform;
    engine::Ref<HalixLocalizedString> localizedTitle;
    engine::Ref<engine::Image> iconImage;
    engine::Ref<engine::Text> countLabel;
    LineConfig singleLineConfig, doubleLineConfig;
    void Fields(engine::FieldList&) override;
    void OnCreate() override { ConfigureDoubleLine(false); }

    void SetCount(int count);
    void SetDoubleLine(bool value);

private:
    void ConfigureDoubleLine(bool value);
    bool doubleLine_ = false;
};

class ProfileView final : public SimpleCanvasView {
public:
    struct AccuracyTextPair {
        engine::Ref<engine::Text> percent1, percent2;  // "98" and ".41%"
        void Fields(engine::FieldList& f) { FIELDS(f, percent1, percent2); }
    };
    engine::Ref<engine::FeedbackSequence> readyAnimator;
    engine::Ref<engine::Text> nameText, starsText, caloriesText, ratingText, modeSelectorText;
    std::vector<engine::Ref<engine::Node>> ratingTierList;
    engine::Ref<ProfileAchievementCountSection> allPerfectSection, fullComboSection, chartFinishedSection;
    EnumDictionary<BeatmapDifficulty, AccuracyTextPair> textPairsByDifficulty;
    engine::Ref<engine::Image> modeSelectorIcon, avatarImage;
    engine::Asset<engine::Texture> slashModeIcon, catchModeIcon;
    engine::Ref<engine::Button> editNameButton, editAvatarButton, modeSelectorButton, shareButton,
        ratingDescriptionButton;
    engine::Asset<ProfilePicItemDatabase> profilePicItemDatabase;
    engine::Asset<ProfileNameEditingView> nameEditingViewTemplate;
    engine::Asset<ProfileProfilePicEditingView> profilePicEditingViewTemplate;
    engine::Ref<ServerLoadingVeil> serverLoadingVeil;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    void Initialize();

    ViewIdentifier Identifier() const override { return ViewIdentifier::Profile; }
    ControlConfig Controls() const override { return ControlConfig::Back; }
    Durazi::AudioChannelIndexer AudioChannelIndexer() override { return channelIndexer_; }

private:
    engine::Task<> LoadAsync();
    void RefreshBasicStats();
    void RefreshRating();
    void RefreshForModeSelection();
    void RefreshAvgAccuracy();

    void HandleEditNameButtonClicked();
    void HandleEditAvatarButtonClicked();
    void HandleModeSelectorButtonClicked();
    void HandleRatingDescriptionButtonClicked();
    engine::Task<> OpenEditor(engine::Ref<View> editor, void (*track)());
    engine::Task<> Share();

    GameModeType selectedMode_ = GameModeType::Slash;  // of the accuracies
    const Durazi::AudioChannelIndexer channelIndexer_ = std::make_shared<engine::Property<int>>(1);
};

}  // namespace Durazi
