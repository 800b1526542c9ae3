#include "game/menus/progression/profile_views.h"

template struct engine::Registered<Durazi::LeaderboardView>;
template struct engine::Registered<Durazi::BadgeView>;
template struct engine::Registered<Durazi::ActivityTrackerView>;
