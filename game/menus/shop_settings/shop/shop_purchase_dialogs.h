// Ask before gems are spent: what it is, and what it costs. The bar shows meanwhile how many gems the player has.
#pragma once
#include "game/playerdata/shop.h"
#include "game/shell/dialog_view.h"

namespace Durazi {

class ShopPurchaseConfirmationBaseDialogView : public DialogView {
public:
    engine::Asset<engine::Texture> headerImageSpriteToUse;
    engine::Ref<engine::Text> priceTagText;
    engine::Ref<engine::Node> gemIcon;
    void Fields(engine::FieldList&) override;

    using DialogView::Initialize;
    void Initialize(std::string description, const ShopItem::PriceStruct& price, std::string title,
                    std::string proceedButtonText);
    ControlConfig Controls() const override { return ControlConfig::CoinCount; }
};

}  // namespace Durazi
