#include "game/setup/setup_tips_page.h"

#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "game/content/edition_behaviour.h"
#include "game/core/localization.h"

template struct engine::Registered<Durazi::SetupTipsPageItem>;
template struct engine::Registered<Durazi::SetupTipsPageController>;

namespace Durazi {

void SetupTipsPageItemConfig::Fields(engine::FieldList& f) {
    FIELDS(f, sprite, descriptionLocalizationKey, deviceType);
}

void SetupTipsPageItem::Fields(engine::FieldList& f) {
    FIELDS(f, iconImage, description);
}
void SetupTipsPageItem::SetConfig(const SetupTipsPageItemConfig& aConfig) {
    iconImage->sprite = aConfig.sprite;
    description->text = TableNameMethods::GetLocalizedString(aConfig.descriptionLocalizationKey);
}

void SetupTipsPageController::Fields(engine::FieldList& f) {
    FIELDS(f, configs, setupItemsContainer, setupItemTemplate);
}
void SetupTipsPageController::OnCreate() {
    const bool isMobile = !EditionBehaviour::UseTvBehaviour() && !EditionBehaviour::UseMacOrPcBehaviour();
    for (auto& config : configs)
        if (config.deviceType != SetupTipsPageItemDeviceType::Mobile || isMobile)
            engine::Instantiate(*setupItemTemplate, *setupItemsContainer).SetConfig(config);
}

}  // namespace Durazi
