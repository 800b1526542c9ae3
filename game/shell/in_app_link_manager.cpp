#include "game/shell/in_app_link_manager.h"

template struct engine::Registered<Durazi::InAppLinkManager>;
