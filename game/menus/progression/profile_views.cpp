#include "game/menus/progression/profile_views.h"

template struct engine::Registered<Durazi::ProfileView>;
template struct engine::Registered<Durazi::ProfileNameEditingView>;
template struct engine::Registered<Durazi::OnboardingProfileNameEditingView>;
template struct engine::Registered<Durazi::ProfileProfilePicEditingView>;
template struct engine::Registered<Durazi::OnboardingProfileProfilePicEditingView>;
template struct engine::Registered<Durazi::LeaderboardView>;
template struct engine::Registered<Durazi::BadgeView>;
template struct engine::Registered<Durazi::ActivityTrackerView>;
