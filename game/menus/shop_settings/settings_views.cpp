#include "game/menus/shop_settings/settings_views.h"

template struct engine::Registered<Durazi::SettingsCameraInputView>;
template struct engine::Registered<Durazi::OnBoardingSettingsCharacterView>;
