// Who the player is to others: profile, name and picture, and how they stand among all.
#pragma once
#include "game/content/config/app_info.h"
#include "game/shell/view.h"

namespace Durazi {

class ProfileView final : public SimpleCanvasView {
public:
    void Initialize() {}

    ViewIdentifier Identifier() const override { return ViewIdentifier::Profile; }
    ControlConfig Controls() const override { return ControlConfig::Back; }
};

class ProfileNameEditingView : public SimpleCanvasView {
public:
    void Initialize(std::string) {}  // with the current name
    engine::Event<std::string> NameConfirmed;

    ViewIdentifier Identifier() const override { return ViewIdentifier::ProfileNameEditing; }
    ControlConfig Controls() const override { return ControlConfig::Back; }

protected:
    virtual bool IsOnboarding() const { return false; }
    virtual bool ShouldPopSelfOnConfirm() const { return true; }
};
class OnboardingProfileNameEditingView final : public ProfileNameEditingView {
public:
    ViewIdentifier Identifier() const override { return ViewIdentifier::OnBoardingProfileNameEditing; }

private:
    bool IsOnboarding() const override { return true; }
    bool ShouldPopSelfOnConfirm() const override { return false; }
};

class ProfileProfilePicEditingView : public SimpleCanvasView {
public:
    void Initialize(std::string) {}  // with the id of the current picture
    engine::Event<ProfilePicItemDatabase::ProfilePicItem> ProfilePicConfirmed;

    ViewIdentifier Identifier() const override { return ViewIdentifier::ProfilePicEditing; }
    ControlConfig Controls() const override { return ControlConfig::Back; }

protected:
    virtual bool IsOnboarding() const { return false; }
    virtual bool ShouldPopSelfOnConfirm() const { return true; }
};
class OnboardingProfileProfilePicEditingView final : public ProfileProfilePicEditingView {
public:
    ViewIdentifier Identifier() const override { return ViewIdentifier::OnBoardingProfilePicEditing; }

private:
    bool IsOnboarding() const override { return true; }
    bool ShouldPopSelfOnConfirm() const override { return false; }
};

class LeaderboardView final : public SimpleCanvasView {
public:
    void Initialize() {}

    ViewIdentifier Identifier() const override { return ViewIdentifier::Leaderboard; }
    ControlConfig Controls() const override { return ControlConfig::Back; }
};

class BadgeView final : public SimpleCanvasView {
public:
    ViewIdentifier Identifier() const override { return ViewIdentifier::Badge; }
    ControlConfig Controls() const override { return ControlConfig::Back; }
};

class ActivityTrackerView final : public SimpleCanvasView {
public:
    void Initialize() {}

    ViewIdentifier Identifier() const override { return ViewIdentifier::ActivityTracker; }
    ControlConfig Controls() const override { return ControlConfig::Back; }
};

}  // namespace Durazi
