// Where players choose their name and their picture, on the profile and when they begin. These pages only ask: whoever
// opens one keeps the answer.
#pragma once
#include "game/content/config/app_info.h"
#include "game/core/list_config.h"
#include "game/shell/view.h"
#include "game/ui/navigation/group_key_responder.h"

namespace engine {
class Button;
class Image;
class Text;
class TextField;
}  // namespace engine

namespace Durazi {

class ConfirmButton;
class InputFieldKeyResponder;

class ProfileNameEditingView : public SimpleCanvasView {
public:
    engine::Ref<ConfirmButton> confirmButton;
    engine::Ref<engine::Button> randomButton;
    engine::Ref<engine::TextField> textField;
    engine::Ref<InputFieldKeyResponder> inputFieldKeyResponder;
    engine::Ref<engine::Text> warning;
    engine::Asset<StringListConfig> nameDatabase;  // a number follows each
    engine::Asset<StringListConfig> badWords;      // in lower case
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnUpdate() override;

    void Initialize(std::string name);  // the current one; empty: there is none yet
    engine::Event<std::string> NameConfirmed;

    // The key of the text that says what is wrong; null: nothing is.
    const char* WarningFor(const std::string& name) const;
    std::string GenerateRandomName() const;

    ViewIdentifier Identifier() const override { return ViewIdentifier::ProfileNameEditing; }
    ControlConfig Controls() const override { return ControlConfig::Back; }
    Durazi::AudioChannelIndexer AudioChannelIndexer() override { return channelIndexer_; }

protected:
    virtual bool ShouldPopSelfOnConfirm() const { return true; }

private:
    void ValidateCurrentName();
    void UpdateAll();
    void HandleTextFieldValueChanged();
    void HandleRandomButtonClicked();
    void HandleConfirmButtonClicked();

    std::string currentName_, warningMessage_;
    bool isCurrentNameValid_ = false, hasAnswered_ = false;  // the second until the focus has gone on
    std::optional<double> lastNameChangedTime_;              // while it waits to be checked
    const Durazi::AudioChannelIndexer channelIndexer_ = std::make_shared<engine::Property<int>>(1);
};

// A picture to choose.
class ProfileAvatarSelectableItemView final : public Halix::KeyboardNavigation::KeyResponder {
public:
    using ProfilePicItem = ProfilePicItemDatabase::ProfilePicItem;
    engine::Ref<engine::Node> checkmark, selectedGround, highlightBorder;
    engine::Ref<engine::Button> button;
    engine::Ref<engine::Image> image;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    void Initialize(const ProfilePicItem& item);
    void SetSelected(bool value);
    const ProfilePicItem& Item() const { return item_; }
    engine::Event<ProfileAvatarSelectableItemView&> Clicked;

    Halix::KeyboardNavigation::NavigationResult HandleNavigation(
        Halix::KeyboardNavigation::NavigationKey key) override {
        return key;
    }
    void HandleEnter() override { Clicked.Raise(*this); }
    void HandleBack() override {}

private:
    void OnFocusChanged() override;
    ProfilePicItem item_;
    bool selected_ = false;
};

class ProfileProfilePicEditingView : public SimpleCanvasView {
public:
    using ProfilePicItem = ProfilePicItemDatabase::ProfilePicItem;
    engine::Ref<engine::Button> confirmButton;
    engine::Ref<Halix::KeyboardNavigation::GridKeyResponder> gridKeyResponder;  // holds the pictures
    engine::Asset<ProfilePicItemDatabase> profilePicItemDatabase;
    engine::Asset<ProfileAvatarSelectableItemView> itemViewTemplate;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    void Initialize(std::string initialId);  // of the current picture
    engine::Event<ProfilePicItem> ProfilePicConfirmed;

    ViewIdentifier Identifier() const override { return ViewIdentifier::ProfilePicEditing; }
    ControlConfig Controls() const override { return ControlConfig::Back; }
    Durazi::AudioChannelIndexer AudioChannelIndexer() override { return channelIndexer_; }

protected:
    virtual bool ShouldPopSelfOnConfirm() const { return true; }

private:
    void ItemViewOnClicked(ProfileAvatarSelectableItemView& item);
    void HandleConfirmButtonClicked();

    engine::Ref<ProfileAvatarSelectableItemView> selectedItemView_;
    const Durazi::AudioChannelIndexer channelIndexer_ = std::make_shared<engine::Property<int>>(1);
};

// As first steps of a new player. The next one covers them.
class OnboardingProfileNameEditingView final : public ProfileNameEditingView {
    ViewIdentifier Identifier() const override { return ViewIdentifier::OnBoardingProfileNameEditing; }
    bool ShouldPopSelfOnConfirm() const override { return false; }
};
class OnboardingProfileProfilePicEditingView final : public ProfileProfilePicEditingView {
    ViewIdentifier Identifier() const override { return ViewIdentifier::OnBoardingProfilePicEditing; }
    bool ShouldPopSelfOnConfirm() const override { return false; }
};

}  // namespace Durazi
