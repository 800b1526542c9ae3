#include "game/menus/shop_settings/shop/shop_purchase_dialogs.h"

#include "engine/graphics/texture.h"
#include "engine/ui/text.h"

template struct engine::Registered<Durazi::ShopPurchaseConfirmationBaseDialogView>;

namespace Durazi {

void ShopPurchaseConfirmationBaseDialogView::Fields(engine::FieldList& f) {
    DialogView::Fields(f);
    FIELDS(f, Optional(headerImageSpriteToUse), priceTagText, gemIcon);
}
void ShopPurchaseConfirmationBaseDialogView::Initialize(std::string description, const ShopItem::PriceStruct& price,
                                                        std::string title, std::string proceedButtonText) {
    Initialize({.headerSprite = headerImageSpriteToUse,
                .title = std::move(title),
                .description = std::move(description),
                .proceedButtonText = std::move(proceedButtonText)},
               true);
    gemIcon->SetActive(price.currency == ShopItem::Currency::Gems);
    priceTagText->text = std::to_string(price.price);
}

}  // namespace Durazi
