// What a page of the news consists of: titles, texts, pictures and links, each as designed for its kind.
#pragma once
#include "game/content/config/app_info.h"

namespace engine {
class Button;
class Image;
class Text;
}  // namespace engine

namespace Durazi {

class WhatsNewPageItemView : public engine::Component {
public:
    virtual void Initialize(const WhatsNewPageItem& aItem);

protected:
    virtual void Refresh() = 0;
    WhatsNewPageItem item;
};

class WhatsNewPageTextItemView : public WhatsNewPageItemView {
public:
    engine::Ref<engine::Text> text;
    void Fields(engine::FieldList&) override;

protected:
    void Refresh() override;
};
class WhatsNewPageTitleItemView final : public WhatsNewPageTextItemView {};
class WhatsNewPageParagraphItemView final : public WhatsNewPageTextItemView {};
class WhatsNewPageDateItemView final : public WhatsNewPageTextItemView {
    void Refresh() override;
};

class WhatsNewPageLinkItemView final : public WhatsNewPageTextItemView {
public:
    engine::Ref<engine::Button> button;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    static bool LeadsSomewhere(const WhatsNewPageItem& item);  // not in every language
};
class WhatsNewPageLinkShopItemView final : public WhatsNewPageTextItemView {
public:
    engine::Ref<engine::Button> button;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    engine::Event<std::string> Clicked;  // the shop's item
};

// ---- pictures; one that the config lacks stays as designed

class WhatsNewPageBannerItemView final : public WhatsNewPageItemView {
public:
    engine::Ref<engine::Image> image;
    engine::Asset<WhatsNewConfig> config;
    void Fields(engine::FieldList&) override;
    void Initialize(const WhatsNewPageItem& aItem) override;

private:
    void Refresh() override {}
};
class WhatsNewPageAlbumArtItemView final : public engine::Component {
public:
    engine::Ref<engine::Image> image;
    engine::Asset<WhatsNewConfig> config;
    void Fields(engine::FieldList&) override;
    void Initialize(const std::string& imageId);
};
class WhatsNewPageAlbumArtListItemView final : public WhatsNewPageItemView {
public:
    engine::Asset<WhatsNewPageAlbumArtItemView> albumArtItemTemplate;
    engine::Ref<engine::Node> itemContainer;
    void Fields(engine::FieldList&) override;
    void Initialize(const WhatsNewPageItem& aItem) override;

private:
    void Refresh() override {}
};

}  // namespace Durazi
