#include "game/menus/songs/song_cover.h"

#include "engine/animation/tween.h"
#include "engine/ui/image.h"
#include "engine/ui/shape.h"
#include "game/content/of_mode.h"
#include "game/core/localization.h"
#include "game/playerdata/player_data_manager.h"

template struct engine::Registered<Durazi::MusicInfoJacket>;
template struct engine::Registered<Durazi::MusicClearDot>;

namespace Durazi {

// ---- the song

const MusicInfo::TutorialConfig& MusicInfoWrapper::TutorialConfig(GameModeType mode) const {
    return OfMode(mode, musicInfo_->catchTutorialConfig, musicInfo_->slashTutorialConfig);
}
std::string MusicInfoWrapper::GetLocalizedMusicName(GameModeType mode, std::string_view locale) const {
    if (!IsTutorial()) return musicInfo_->GetLocalizedMusicName(locale);
    return TableNameMethods::GetLocalizedString(TutorialConfig(mode).titleLocalizationKey);
}
std::string MusicInfoWrapper::GetLocalizedArtistName(GameModeType, std::string_view locale) const {
    return musicInfo_->GetLocalizedArtistName(locale);
}
std::string MusicInfoWrapper::GetLocalizedDescription(GameModeType mode, std::string_view) const {
    return IsTutorial() ? TableNameMethods::GetLocalizedString(TutorialConfig(mode).contextLocalizationKey) : "";
}

const BeatmapInfo* MusicInfoWrapper::BeatmapInfoWithFilter(GameModeType mode, BeatmapDifficulty difficulty) const {
    return musicInfo_->BeatmapInfoWithFilter(mode, difficulty);
}
bool MusicInfoWrapper::IsUnlocked(const BeatmapUnlockData& unlocks, GameModeType mode) const {
    return musicInfo_->IsUnlocked(unlocks, mode);
}
bool MusicInfoWrapper::IsUnlocked(const BeatmapUnlockData& unlocks, GameModeType mode,
                                  BeatmapDifficulty difficulty) const {
    return musicInfo_->IsUnlocked(unlocks, mode, difficulty);
}

// ---- its cover

void MusicInfoJacket::Fields(engine::FieldList& f) {
    FIELDS(f, shadowImage, coverImage, referenceSize, referenceCornerRadius, referenceShadowOutset,
           referenceShadowRadiusDelta, referenceShadowFalloff, normalShadowColor, highlightedShadowColor);
}

void MusicInfoJacket::SetMusicInfo(engine::Asset<Durazi::MusicInfo> musicInfo) {
    musicInfo_ = std::move(musicInfo);
    isStale_ = true;
    ShowCover();
    if (std::exchange(followsMode_, true)) return;
    ForEach(*this, PlayerDataManager::Instance()->appViewState.selectedGameMode.Changes(), [this](GameModeType) {
        isStale_ = true;
        ShowCover();
    }).Forget();
}
void MusicInfoJacket::ShowCover() {
    if (!isStale_ || !IsActiveAndEnabled()) return;
    isStale_ = false;
    SetSprite(musicInfo_ ? musicInfo_->GetMusicJacket() : nullptr);
}
void MusicInfoJacket::SetSprite(engine::Asset<engine::Texture> sprite) {
    coverImage->sprite = std::move(sprite);
}

void MusicInfoJacket::OnAreaChanged() {
    const engine::vec2 size = GetNode().Area().Size();
    const float scale = (size.x + size.y) / 2 / referenceSize;
    coverImage->radius = referenceCornerRadius * scale;
    const engine::vec2 outset(referenceShadowOutset * scale);
    shadowImage->GetNode().SetOffsets(-outset, outset);
    shadowImage->radius = (referenceCornerRadius + referenceShadowRadiusDelta) * scale;
    shadowImage->soft = referenceShadowFalloff * scale;
}

void MusicInfoJacket::SetHighlighted(bool highlighted, bool animate) {
    KillTweens(*shadowImage);
    const engine::vec4 color = highlighted ? highlightedShadowColor : normalShadowColor;
    if (!animate) return void(shadowImage->color = color);
    TweenTo(*shadowImage, shadowImage->color, color, fadeDuration);
}
void MusicInfoJacket::SetAlpha(float alpha) {
    coverImage->color.a = alpha;
}

// ---- the marks of its charts

void MusicClearDot::Fields(engine::FieldList& f) {
    FIELDS(f, image, clearedColor, notClearedColor, lockedSprite, clearedSprite, fullComboSprite, allPerfectSprite);
}
void MusicClearDot::Refresh(ClearDotState state) {
    const auto show = [this](const engine::Asset<engine::Texture>& sprite, engine::vec4 color) {
        image->sprite = sprite;
        image->color = color;
    };
    switch (state) {
        case ClearDotState::Unavailable:
            return show(lockedSprite, engine::vec4(1));
        case ClearDotState::NotCleared:
            return show(clearedSprite, notClearedColor);
        case ClearDotState::Cleared:
            return show(clearedSprite, clearedColor);
        case ClearDotState::FullCombo:
            return show(fullComboSprite, engine::vec4(1));
        case ClearDotState::AllPerfect:
            return show(allPerfectSprite, engine::vec4(1));
    }
    throw std::out_of_range("state");
}

}  // namespace Durazi
