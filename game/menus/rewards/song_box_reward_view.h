// Presentations in which a song box opens: they show the song that was in it with its new charts, play it, and lead to
// the page before it.
#pragma once
#include "game/content/config/music_info.h"
#include "game/core/enum_dictionary.h"
#include "game/menus/rewards/reward_redemption_view.h"
#include "game/playerdata/backend/road_rewards.h"

namespace engine {
class Text;
}

namespace Durazi {

class DifficultyStars;
class MusicPreviewController;
class SongBoxAnimator;
class SongBoxConfig;
struct PurchaseSongBoxResponse;

// A song that the player has won, with its charts of one difficulty. Those that this version of the game doesn't know
// are null.
struct WonSong {
    engine::Asset<MusicInfo> musicInfo;
    const BeatmapInfo *catchBeatmapInfo = nullptr, *slashBeatmapInfo = nullptr;
    static std::optional<WonSong> Resolve(const UnlockedSong& unlocked);  // none: it doesn't know the song either
};

class SongBoxRewardRedemptionViewCommonConfig final : public engine::Component {
public:
    struct ShardTypeSpecificConfig {
        engine::Asset<SongBoxConfig> songBoxTemplate;
        engine::Asset<engine::Node> shardTemplate;
        void Fields(engine::FieldList& f);
    };
    engine::Ref<engine::Camera> previewerCamera;  // sees the box
    engine::Ref<engine::Text> songTitleLabel, songAuthorLabel;
    engine::Ref<DifficultyStars> catchDifficultyStars, slashDifficultyStars;
    engine::Ref<engine::Node> buttonsGroup, newChartsTitleObject;  // hidden until there is a song
    engine::Ref<engine::Button> catchGroupButton, slashGroupButton;
    engine::Ref<MusicPreviewController> musicPreviewController;
    EnumDictionary<BeatmapDifficulty, ShardTypeSpecificConfig> shardTypeSpecificConfigs;
    void Fields(engine::FieldList&) override;

    void ShowUnlockedSong(const WonSong& song);
};

class SongBoxRewardRedemptionViewBase : public RewardRedemptionViewBase {
public:
    engine::Ref<engine::Node> animatorRoot;  // of the box and all around it
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    // Somebody wants to play what was won, in this mode. The place is that of its cover. Answered by the menus' flow;
    // while nobody listens, the mode buttons do nothing.
    static inline engine::Event<engine::Asset<MusicInfo>, GameModeType, BeatmapDifficulty, engine::Rect> SongChosen;

    engine::Ref<engine::SoundSource> BackgroundAudioSource() override;
    engine::Task<> EnterBackground(ViewIdentifier child, bool animate) override;
    engine::Task<> EnterForeground(ViewIdentifier child, bool animate) override;

protected:
    virtual SongBoxAnimator& GetSongBoxAnimator() const = 0;
    engine::Task<> DismissAnimator() override;
    // From now on its music plays and the mode buttons lead to it. Null: there is none.
    void TryShowUnlockedMusicInfo(BeatmapDifficulty difficulty, engine::Asset<MusicInfo> musicInfo);

    engine::Ref<SongBoxRewardRedemptionViewCommonConfig> commonConfig;

private:
    engine::Task<> PlayPreviewMusic(engine::Asset<MusicInfo> musicInfo);
    void HandleNavigation(GameModeType mode);
    engine::Rect CoverOnScreen() const;

    engine::Asset<MusicInfo> nextMusicInfo_;
    BeatmapDifficulty nextDifficulty_{};
};

// A box that was bought: it flies in while the shop is paid.
class SongBoxRewardRedemptionView final : public SongBoxRewardRedemptionViewBase {
public:
    struct PurchaseResult {
        enum class Status { Success, NotEnoughGems, Failure };
        Status status = Status::Failure;
        std::optional<WonSong> unlockedSong = {};
    };
    engine::Ref<SongBoxAnimator> songBoxAnimator;
    void Fields(engine::FieldList&) override;
    using SongBoxRewardRedemptionViewBase::Initialize;
    void Initialize(BeatmapDifficulty inputBoxType, engine::Task<PurchaseSongBoxResponse> serverTask);

private:
    SongBoxAnimator& GetSongBoxAnimator() const override { return *songBoxAnimator; }
    engine::Task<RedemptionResult> RunAnimator() override;
    engine::Task<PurchaseResult> WrapServerTask(engine::Task<PurchaseSongBoxResponse> serverTask);

    BeatmapDifficulty boxType_{};
    std::optional<engine::Task<PurchaseResult>> redemptionTask_;
};

}  // namespace Durazi
