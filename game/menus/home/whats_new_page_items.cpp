#include "game/menus/home/whats_new_page_items.h"

#include "engine/ui/button.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "game/content/asset_cache.h"
#include "game/core/localization.h"
#include "game/shell/web_links.h"

template struct engine::Registered<Durazi::WhatsNewPageTitleItemView>;
template struct engine::Registered<Durazi::WhatsNewPageParagraphItemView>;
template struct engine::Registered<Durazi::WhatsNewPageDateItemView>;
template struct engine::Registered<Durazi::WhatsNewPageLinkItemView>;
template struct engine::Registered<Durazi::WhatsNewPageLinkShopItemView>;
template struct engine::Registered<Durazi::WhatsNewPageBannerItemView>;
template struct engine::Registered<Durazi::WhatsNewPageAlbumArtItemView>;
template struct engine::Registered<Durazi::WhatsNewPageAlbumArtListItemView>;

namespace Durazi {

void WhatsNewPageItemView::Initialize(const WhatsNewPageItem& aItem) {
    item = aItem;
    Refresh();
}

// ---- texts

void WhatsNewPageTextItemView::Fields(engine::FieldList& f) {
    FIELDS(f, text);
}
void WhatsNewPageTextItemView::Refresh() {
    text->text = TableNameMethods::GetLocalizedString(item.localizationKey);
}
void WhatsNewPageDateItemView::Refresh() {
    if (item.dateString.empty())
        WhatsNewPageTextItemView::Refresh();  // in the player's words
    else
        text->text = item.dateString;
}

// ---- links

void WhatsNewPageLinkItemView::Fields(engine::FieldList& f) {
    WhatsNewPageTextItemView::Fields(f);
    FIELDS(f, button);
}
void WhatsNewPageLinkItemView::OnCreate() {
    button->clicked.Add(*this,
                        [this] { WebLinks::Open(TableNameMethods::GetLocalizedString(item.localizationKeyForLink)); });
}
bool WhatsNewPageLinkItemView::LeadsSomewhere(const WhatsNewPageItem& item) {
    return TableNameMethods::GetLocalizedString(item.localizationKeyForLink) != "no-link";
}

void WhatsNewPageLinkShopItemView::Fields(engine::FieldList& f) {
    WhatsNewPageTextItemView::Fields(f);
    FIELDS(f, button);
}
void WhatsNewPageLinkShopItemView::OnCreate() {
    button->clicked.Add(*this, [this] { Clicked.Raise(item.shopItemId); });
}

// ---- pictures

static void Show(engine::Image& image, const WhatsNewConfig& config, const std::string& imageId) {
    const auto found = std::ranges::find(config.images, imageId, &WhatsNewConfig::ImageItem::id);
    if (found == config.images.end()) return;
    const engine::Ref pictures = AddressableAssetManager::Instance();
    image.sprite = pictures ? pictures->GetCachedMainSceneSprite(found->spriteAddress) : nullptr;
}

void WhatsNewPageBannerItemView::Fields(engine::FieldList& f) {
    FIELDS(f, image, config);
}
void WhatsNewPageBannerItemView::Initialize(const WhatsNewPageItem& aItem) {
    WhatsNewPageItemView::Initialize(aItem);
    if (!item.imageIds.empty()) Show(*image, *config, item.imageIds.front());
}

void WhatsNewPageAlbumArtItemView::Fields(engine::FieldList& f) {
    FIELDS(f, image, config);
}
void WhatsNewPageAlbumArtItemView::Initialize(const std::string& imageId) {
    Show(*image, *config, imageId);
}

void WhatsNewPageAlbumArtListItemView::Fields(engine::FieldList& f) {
    FIELDS(f, albumArtItemTemplate, itemContainer);
}
void WhatsNewPageAlbumArtListItemView::Initialize(const WhatsNewPageItem& aItem) {
    WhatsNewPageItemView::Initialize(aItem);
    for (auto& id : item.imageIds) engine::Instantiate(*albumArtItemTemplate, *itemContainer).Initialize(id);
}

}  // namespace Durazi
