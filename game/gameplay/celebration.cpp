#include "game/gameplay/celebration.h"

#include "engine/animation/feedback.h"
#include "engine/base/scoped_flag.h"
#include "engine/sound/sound_source.h"
#include "engine/ui/canvas_particles.h"
#include "engine/ui/text.h"
#include "game/core/localization.h"
#include "game/playerdata/records/play_record.h"

template struct engine::Registered<Durazi::GameCelebrationPlayer>;
template struct engine::Registered<Durazi::GameCelebrationController>;

namespace Durazi {

void GameCelebrationPlayer::Fields(engine::FieldList& f) {
    FIELDS(f, particle, animatedTextPlayer, textLabel, place, Optional(soundEffect), text, shouldDisappearText,
           textDuration, effectTotalDuration);
}

void GameCelebrationPlayer::MoveToHalfOf(int player) {
    place->anchorMin.x = 0.5f * float(player);
    place->anchorMax.x = place->anchorMin.x + 0.5f;
}

engine::Task<> GameCelebrationPlayer::Play() {
    if (isPlaying_) co_return;
    const engine::ScopedFlag playing(isPlaying_);

    particle->Play();
    textLabel->text = TableNameMethods::GetLocalizedString(text);
    animatedTextPlayer->Play().Forget();
    if (soundEffect) soundEffect->Play();
    if (!shouldDisappearText) {
        co_await engine::Seconds(effectTotalDuration);
        co_return;
    }
    co_await engine::Seconds(textDuration);
    animatedTextPlayer->Play({.reversed = true}).Forget();
    if (effectTotalDuration > textDuration) co_await engine::Seconds(effectTotalDuration - textDuration);
}

void GameCelebrationController::Fields(engine::FieldList& f) {
    FIELDS(f, songFinishCelebrationPlayer, fullComboCelebrationPlayer, allPerfectCelebrationPlayer,
           alwaysPlayFullComboForTesting, alwaysPlayAllPerfectForTesting);
}

bool GameCelebrationController::ShouldCelebrateAllPerfect(const GameStats& stats) const {
    return alwaysPlayAllPerfectForTesting || stats.badges.Contains(SongBadge::AllPerfect);
}
bool GameCelebrationController::ShouldCelebrateFullCombo(const GameStats& stats) const {
    return alwaysPlayFullComboForTesting || stats.badges.Contains(SongBadge::FullCombo);
}
engine::Task<> GameCelebrationController::PlayCelebrationIfNeeded(GameStats stats, std::optional<int> onlyPlayer) {
    if (onlyPlayer)
        for (auto& celebration : {allPerfectCelebrationPlayer, fullComboCelebrationPlayer})
            celebration->MoveToHalfOf(*onlyPlayer);
    if (ShouldCelebrateAllPerfect(stats)) return PlayAllPerfectCelebration();
    if (ShouldCelebrateFullCombo(stats)) return PlayFullComboCelebration();
    return PlaySongFinishCelebration();
}

}  // namespace Durazi
