// Tiles that sell songs: a single one, or a pack with a row of covers. Each plays its songs while the player looks at
// it.
#pragma once
#include "game/content/config/music_info.h"
#include "game/menus/shop/shop_tile.h"

namespace engine {
class ScrollArea;
}

namespace Durazi {

class DifficultyStarsConfig;
class MusicInfoJacket;

// Title, artist, and how hard each chart is.
class ShopTileSongDetailsPanel final : public engine::Component {
public:
    using LevelLabels = EnumDictionary<BeatmapDifficulty, engine::Ref<engine::Text>>;
    engine::Ref<engine::Text> songTitleLabel, songAuthorLabel;  // the second may be absent
    engine::Asset<DifficultyStarsConfig> difficultyStarsConfig;
    LevelLabels catchDifficultyLevelLabels, slashDifficultyLevelLabels;
    void Fields(engine::FieldList&) override;

    const engine::Asset<Durazi::MusicInfo>& MusicInfo() const { return musicInfo_; }
    void SetMusicInfo(engine::Asset<Durazi::MusicInfo> musicInfo);  // none: hides the panel

private:
    engine::Asset<Durazi::MusicInfo> musicInfo_;
};

class ShopSinglesTile : public ShopTile {
public:
    engine::Ref<MusicInfoJacket> musicInfoJacket;
    engine::Ref<ShopTileSongDetailsPanel> songDetailsPanel;
    engine::Ref<ShopTileCyclingMusicPreviewer> musicPreviewer;  // none: it stays silent
    engine::Ref<engine::Node> activeTag;                        // while it is heard; may be absent
    void Fields(engine::FieldList&) override;
    void Initialize(engine::Asset<ShopItem> shopItem) override;
    ShopTileCyclingMusicPreviewer* GetPreviewer() const override { return musicPreviewer.Get(); }
};

// One cover in the row of a pack.
class ShopSongPackTileMusicInfoItem final : public engine::Component {
public:
    engine::Ref<MusicInfoJacket> jacket;
    engine::Ref<engine::Node> activeTag, ownedTag;  // while its song is heard; when the player has it
    engine::Ref<engine::Button> button;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    engine::Event<int> onClick;  // its place in the pack
    void Initialize(engine::Asset<MusicInfo> musicInfo, int musicIndex);
    void SetActive(bool isActive) { activeTag->SetActive(isActive); }

private:
    int index_ = 0;
};

class ShopSongPackTile final : public ShopTile {
public:
    engine::Ref<HalixLocalizedString> titleLabel;
    engine::Ref<ShopTileSongDetailsPanel> songDetailsPanel;  // of the song that is heard
    engine::Asset<ShopSongPackTileMusicInfoItem> musicInfoItemPrefab;
    engine::Ref<ShopTileCyclingMusicPreviewer> musicPreviewer;
    engine::Ref<engine::ScrollArea> musicItemsScrollRect;  // of the covers; as wide as its node says
    engine::Ref<engine::Node> numSongsLabelGroup;
    engine::Ref<HalixLocalizedString> numSongsLabel;
    engine::Ref<engine::Button> detailButton;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    engine::Event<> detailButtonClicked;
    void Initialize(engine::Asset<ShopItem> shopItem) override;
    void MarkAsPurchased() override;
    ShopTileCyclingMusicPreviewer* GetPreviewer() const override { return musicPreviewer.Get(); }
    engine::Button* DetailButton() const override { return detailButton.Get(); }

private:
    void HandleMusicItemClicked(int index);
    void HandleMusicStarted(int index);
    void BringIntoView(int index);

    std::vector<engine::Asset<MusicInfo>> musicInfos_;
    std::vector<engine::Ref<ShopSongPackTileMusicInfoItem>> musicItems_;
    int activeIndex_ = -1;
};

}  // namespace Durazi
