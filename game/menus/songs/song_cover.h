// One song as the menus show it: its texts and charts for the chosen mode, its cover, and the marks of its charts.
#pragma once
#include "engine/ui/layout.h"
#include "game/content/config/music_info.h"
#include "game/playerdata/records/song_record_data.h"

namespace engine {
class Image;
class Shape;
}  // namespace engine

namespace Durazi {

// A song of a list. Lists find it by its identifier, so wrappers are made wherever one is needed.
class MusicInfoWrapper {
public:
    explicit MusicInfoWrapper(engine::Asset<MusicInfo> musicInfo) : musicInfo_(std::move(musicInfo)) {}
    static inline const std::string SelectRandomSong = "random-music";  // the entry that picks one

    const engine::Asset<MusicInfo>& GetMusicInfo() const { return musicInfo_; }
    const std::string& Identifier() const { return musicInfo_->id; }
    bool IsSpecial() const { return musicInfo_->IsSpecial(); }  // a tutorial, the seasonal song, the random entry
    bool IsTutorial() const { return musicInfo_->IsTutorial(); }

    // A tutorial has another title and a description in each mode.
    std::string GetLocalizedMusicName(GameModeType mode, std::string_view locale) const;
    std::string GetLocalizedArtistName(GameModeType mode, std::string_view locale) const;
    std::string GetLocalizedDescription(GameModeType mode, std::string_view locale) const;

    // When no chart fits, the song's first one.
    const BeatmapInfo* BeatmapInfoWithFilter(GameModeType mode, BeatmapDifficulty difficulty) const;
    bool IsUnlocked(const BeatmapUnlockData& unlocks, GameModeType mode) const;
    bool IsUnlocked(const BeatmapUnlockData& unlocks, GameModeType mode, BeatmapDifficulty difficulty) const;

    bool operator==(const MusicInfoWrapper& other) const { return Identifier() == other.Identifier(); }

private:
    const MusicInfo::TutorialConfig& TutorialConfig(GameModeType mode) const;
    engine::Asset<MusicInfo> musicInfo_;
};

// A cover with round corners and a shadow, which both keep their proportions at any size. It follows the chosen mode.
class MusicInfoJacket final : public engine::Component, public engine::LayoutHandler {
public:
    engine::Ref<engine::Shape> shadowImage;
    engine::Ref<engine::Image> coverImage;
    float referenceSize = 176;  // units; at this size the next four hold
    float referenceCornerRadius = 20, referenceShadowOutset = 10, referenceShadowRadiusDelta = 10,
          referenceShadowFalloff = 25;
    engine::vec4 normalShadowColor{0}, highlightedShadowColor{1};
    static constexpr float fadeDuration = .25f;  // seconds
    void Fields(engine::FieldList&) override;
    void OnCreate() override { SetHighlighted(false, false); }
    void OnEnable() override { ShowCover(); }

    engine::Node& RectTransform() const { return GetNode(); }  // from which a cover flies to the next page
    const engine::Asset<Durazi::MusicInfo>& MusicInfo() const { return musicInfo_; }
    void SetMusicInfo(engine::Asset<Durazi::MusicInfo> musicInfo);  // none: no cover
    void SetSprite(engine::Asset<engine::Texture> sprite);
    void SetHighlighted(bool highlighted, bool animate);
    void SetAlpha(float alpha);

private:
    void OnAreaChanged() override;
    void ShowCover();

    engine::Asset<Durazi::MusicInfo> musicInfo_;
    bool isStale_ = false;  // covers are loaded when somebody sees them
    bool followsMode_ = false;
};

// How far the player has come on one chart.
class MusicClearDot final : public engine::Component {
public:
    using ClearDotState = Durazi::ClearDotState;
    engine::Ref<engine::Image> image;
    engine::vec4 clearedColor{1}, notClearedColor{1};
    engine::Asset<engine::Texture> lockedSprite, clearedSprite, fullComboSprite, allPerfectSprite;
    void Fields(engine::FieldList&) override;

    void SetState(ClearDotState state) { Refresh(state); }
    void Refresh(ClearDotState state);
};

}  // namespace Durazi
