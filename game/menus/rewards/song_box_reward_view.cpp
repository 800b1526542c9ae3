/*
 * Shows the song that comes out of a box, and runs the purchase of such a box. Ids are resolved to
 * a WonSong, ShowUnlockedSong writes it around the cover, and once the box is open
 * TryShowUnlockedMusicInfo keeps it and starts its preview. From then on the chart buttons raise
 * SongChosen with the song and the place of its cover. For a bought box, the server's answer is
 * awaited along with the flight and decides whether the box opens.
 */
#include "game/menus/rewards/song_box_reward_view.h"

#include "engine/animation/tween.h"
#include "engine/ui/button.h"
#include "engine/ui/text.h"
#include "game/content/config/game_configs_manager.h"
#include "game/core/localization.h"
#include "game/core/sfx_manager.h"
#include "game/core/vibration_manager.h"
#include "game/menus/rewards/song_box.h"
#include "game/menus/songs/music_preview_controller.h"
#include "game/playerdata/player_data_manager.h"
#include "game/ui/widgets/carousel.h"

template struct engine::Registered<Durazi::SongBoxRewardRedemptionViewCommonConfig>;
template struct engine::Registered<Durazi::SongBoxRewardRedemptionView>;

namespace Durazi {

std::optional<WonSong> WonSong::Resolve(const UnlockedSong& unlocked) {
    WonSong song;
    // An unknown song gives an empty result. The charts may still be null in a result that isn't
    // empty, so users have to check them.
    if (!GameConfigsManager::Instance()->musicMenuData.TryResolveMusicInfo(unlocked.songId, song.musicInfo)) return {};
    song.catchBeatmapInfo = song.musicInfo->BeatmapInfoById(unlocked.catchBeatmapId);
    song.slashBeatmapInfo = song.musicInfo->BeatmapInfoById(unlocked.slashBeatmapId);
    return song;
}

// ---- what is written around the cover

void SongBoxRewardRedemptionViewCommonConfig::ShardTypeSpecificConfig::Fields(engine::FieldList& f) {
    FIELDS(f, songBoxTemplate, shardTemplate);
}
void SongBoxRewardRedemptionViewCommonConfig::Fields(engine::FieldList& f) {
    FIELDS(f, previewerCamera, songTitleLabel, songAuthorLabel, catchDifficultyStars, slashDifficultyStars,
           buttonsGroup, newChartsTitleObject, catchGroupButton, slashGroupButton, musicPreviewController,
           shardTypeSpecificConfigs);
}
void SongBoxRewardRedemptionViewCommonConfig::ShowUnlockedSong(const WonSong& song) {
    buttonsGroup->SetActive(true);
    newChartsTitleObject->SetActive(true);
    const std::string& locale = Localization::Instance().selectedLocale.Get();
    songTitleLabel->text = song.musicInfo->GetLocalizedMusicName(locale);
    songAuthorLabel->text = song.musicInfo->GetLocalizedArtistName(locale);
    // A mode without a chart has its button hidden and its stars left as they were.
    const auto show = [](engine::Button& button, DifficultyStars& stars, const BeatmapInfo* chart) {
        button.GetNode().SetActive(chart != nullptr);
        if (chart) stars.SetDifficultyLevel(chart->beatmapDifficulty, chart->beatmapDifficultyLevel);
    };
    show(*catchGroupButton, *catchDifficultyStars, song.catchBeatmapInfo);
    show(*slashGroupButton, *slashDifficultyStars, song.slashBeatmapInfo);
    songTitleLabel->GetNode().SetActive(true);
}

// ---- what all these presentations share

void SongBoxRewardRedemptionViewBase::Fields(engine::FieldList& f) {
    FIELDS(f, animatorRoot);
}
void SongBoxRewardRedemptionViewBase::OnCreate() {
    RewardRedemptionViewBase::OnCreate();
    // The config has to sit on the same node as the view. Initialize of the derived views reads
    // it, so it can run only after this.
    commonConfig = GetNode().Get<SongBoxRewardRedemptionViewCommonConfig>();
    commonConfig->catchGroupButton->clicked.Add(*this, [this] { HandleNavigation(GameModeType::Catch); });
    commonConfig->slashGroupButton->clicked.Add(*this, [this] { HandleNavigation(GameModeType::Slash); });
}
engine::Ref<engine::SoundSource> SongBoxRewardRedemptionViewBase::BackgroundAudioSource() {
    return commonConfig->musicPreviewController->AudioSource();
}

engine::Task<> SongBoxRewardRedemptionViewBase::EnterBackground(ViewIdentifier child, bool animate) {
    // Cover and preview camera are hidden before the base class changes the views, and
    // EnterForeground brings them back only after the base class is done.
    GetSongBoxAnimator().SetMusicInfoJacketVisibility(false);
    commonConfig->previewerCamera->GetNode().SetActive(false);
    return RewardRedemptionViewBase::EnterBackground(child, animate);
}
engine::Task<> SongBoxRewardRedemptionViewBase::EnterForeground(ViewIdentifier child, bool animate) {
    co_await RewardRedemptionViewBase::EnterForeground(child, animate);
    commonConfig->previewerCamera->GetNode().SetActive(true);
    GetSongBoxAnimator().SetMusicInfoJacketVisibility(true);
}
engine::Task<> SongBoxRewardRedemptionViewBase::DismissAnimator() {
    // With a song won, the cover alone is dismissed. Otherwise the whole root shrinks to nothing
    // in half a second, from whatever scale it has.
    if (nextMusicInfo_) return GetSongBoxAnimator().DismissMusicInfoJacket();
    return TweenTo(*animatorRoot, animatorRoot->scale, engine::vec3(0), .5f).GetTask();
}

void SongBoxRewardRedemptionViewBase::TryShowUnlockedMusicInfo(BeatmapDifficulty difficulty,
                                                               engine::Asset<MusicInfo> musicInfo) {
    // Stored even when there is no song: null keeps HandleNavigation from acting and makes
    // DismissAnimator shrink the root.
    nextDifficulty_ = difficulty;
    nextMusicInfo_ = musicInfo;
    if (musicInfo) PlayPreviewMusic(musicInfo).Forget();
}
// The song is taken by value, since the caller doesn't wait for this task, which therefore needs a
// handle of its own.
engine::Task<> SongBoxRewardRedemptionViewBase::PlayPreviewMusic(engine::Asset<MusicInfo> musicInfo) {
    MusicPreviewController& preview = *commonConfig->musicPreviewController;
    preview.StartRunning();
    co_await preview.TrySwitchMusic(musicInfo->musicShortAudioClipAddress);
    channelIndexer->Set(0);
}

void SongBoxRewardRedemptionViewBase::HandleNavigation(GameModeType mode) {
    // ShowUnlockedSong shows the buttons before the box has opened, so a click may come while
    // there is no song to go to yet. Then, or if nobody listens, there is no sound or vibration
    // either.
    if (!IsActive() || !nextMusicInfo_ || SongChosen.IsEmpty()) return;
    VibrationManager::OnButtonClick();
    SfxManager::Instance()->PlayGeneralSwitch();
    SongChosen.Raise(nextMusicInfo_, mode, nextDifficulty_, CoverOnScreen());
}
// A square, where the pages' camera sees the cover that stands before the box's.
engine::Rect SongBoxRewardRedemptionViewBase::CoverOnScreen() const {
    const auto [center, size] = GetSongBoxAnimator().GetMusicInfoWorldCoords();
    engine::vec2 corners[4], middle(0);
    // The corners are taken in turn around the cover, so that neighbours in the array share an
    // edge. A cover 4 wide and high has them 2 from its centre on both axes.
    for (int i = 0;
         engine::vec2 way : {engine::vec2(-1, 1), engine::vec2(1, 1), engine::vec2(1, -1), engine::vec2(-1, -1)}) {
        const engine::vec3 place =
            commonConfig->previewerCamera->WorldToScreen(center + size * engine::vec3(way / 2.f, 0));
        // Without a camera for the view, the screen position itself is used.
        corners[i] = engine::vec2(ViewCamera() ? ViewCamera()->ScreenToWorld(place) : place);
        middle += corners[i++] / 4.f;
    }
    float side = 0;
    // Perspective can make the edges unequal, so the side is their mean: 200, 180, 200 and 180
    // give 190, and the square reaches 95 from the middle each way.
    for (int i = 0; i < 4; ++i) side += glm::distance(corners[i], corners[(i + 1) % 4]) / 4;
    return {middle - side / 2, middle + side / 2};
}

// ---- a box from the shop

void SongBoxRewardRedemptionView::Fields(engine::FieldList& f) {
    SongBoxRewardRedemptionViewBase::Fields(f);
    FIELDS(f, songBoxAnimator);
}
void SongBoxRewardRedemptionView::Initialize(BeatmapDifficulty inputBoxType,
                                             engine::Task<PurchaseSongBoxResponse> serverTask) {
    boxType_ = inputBoxType;
    redemptionTask_ = WrapServerTask(std::move(serverTask));
    songBoxAnimator->Initialize(*commonConfig->shardTypeSpecificConfigs[inputBoxType].songBoxTemplate);
    // A bought box is full from the start. The box has to be placed before its fill can be set.
    songBoxAnimator->SetFillAmount(1);
}

engine::Task<SongBoxRewardRedemptionView::PurchaseResult> SongBoxRewardRedemptionView::WrapServerTask(
    engine::Task<PurchaseSongBoxResponse> serverTask) {
    using enum PurchaseResult::Status;
    const PurchaseSongBoxResponse response = co_await serverTask;
    if (response.notEnoughGems) co_return PurchaseResult{NotEnoughGems};
    if (!response.purchased) co_return PurchaseResult{Failure};
    // Whatever this version knows of the song: it is paid for.
    PlayerDataManager::Instance()->BackendController().UpdateInventoryWithNewSongItems({response.updatedSongItemData},
                                                                                       response.newGemCount);
    // Success may come without a song, if Resolve finds none; RunAnimator then leaves the box
    // closed.
    co_return PurchaseResult{Success, WonSong::Resolve(response.shardRewardData.unlockedSongInfo)};
}

engine::Task<SongBoxRewardRedemptionView::RedemptionResult> SongBoxRewardRedemptionView::RunAnimator() {
    SetEnableSpeedUp(true);
    // The flight doesn't depend on the answer, so the box comes in even when the purchase fails.
    const PurchaseResult purchase = co_await WhenAll(*redemptionTask_, {songBoxAnimator->Present()});
    SetEnableSpeedUp(false);
    if (purchase.status == PurchaseResult::Status::NotEnoughGems) co_return RedemptionResult::NotEnoughGems;
    if (purchase.status == PurchaseResult::Status::Failure) co_return RedemptionResult::Failure;
    if (!purchase.unlockedSong) {  // a newer version can open it
        co_await songBoxAnimator->Idle();
        co_return RedemptionResult::Success;
    }
    const WonSong& song = *purchase.unlockedSong;
    commonConfig->ShowUnlockedSong(song);
    // With no bar given, the fill stays at the 1 set in Initialize, and Open has no bar to send
    // away.
    songBoxAnimator->Prepare(nullptr, song.musicInfo);
    SetEnableSpeedUp(true);
    co_await songBoxAnimator->Open();
    TryShowUnlockedMusicInfo(boxType_, song.musicInfo);
    SetEnableSpeedUp(false);
    co_return RedemptionResult::Success;
}

}  // namespace Durazi
