#include "game/content/edition_behaviour.h"

#include "game/core/edition.h"
#include "game/tracking/device_profile.h"

namespace Durazi {

bool EditionBehaviour::UseTvBehaviour() {
    return PlatformUtils::IsOnTv() || Lumora::Device::Config().IsTV() || PlatformUtils::IsOnBrevantTv() ||
           PlatformUtils::IsOnMarvane();
}
bool EditionBehaviour::UseMacOrPcBehaviour() {
    return PlatformUtils::IsProdBuildOnMacOrPC() || PlatformUtils::IsSteam();
}
bool EditionBehaviour::UseBrevantTvBehaviour() {
    return PlatformUtils::IsOnBrevantTv();
}
bool EditionBehaviour::UseMarvaneBehaviour() {
    return PlatformUtils::IsOnMarvane();
}
PlatformCategory EditionBehaviour::GetPlatformCategory() {
    if (UseMacOrPcBehaviour()) return PlatformCategory::Steam;
    if (PlatformUtils::IsOnMarvane()) return PlatformCategory::Marvane;
    if (PlatformUtils::IsOnBrevantTv()) return PlatformCategory::Brevant;
    if (PlatformUtils::IsOnOstrel()) return PlatformCategory::Ostrel;
    return PlatformCategory::Mobile;
}

}  // namespace Durazi
