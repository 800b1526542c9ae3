// Songs that were bought or won fly out of a box and line up. The player turns through them and hears each.
#pragma once
#include "engine/ui/layout.h"
#include "game/content/config/music_info.h"
#include "game/menus/rewards/reward_redemption_view.h"

namespace engine {
class Animator;
class ScrollArea;
}  // namespace engine

namespace Durazi {

class MusicInfoJacket;
class MusicPreviewController;
struct PurchaseSongsResponse;

class SongPackBoxAlbum final : public engine::Component {
public:
    engine::Ref<engine::Animator> animator;
    void Fields(engine::FieldList&) override;

    static constexpr float moveDuration = .13f;  // seconds
    static constexpr int flyOutDurationMs = 1350;
    static constexpr const char *idleState = "album_idle", *flyOutState = "album_flyout";
    engine::Task<> Move(float z);
    engine::Task<> FlyOut(int delayMs);
};

class SongPackBox final : public engine::Component {
public:
    engine::Ref<engine::Animator> animator;
    engine::Ref<engine::Node> albumContainer;
    engine::Asset<SongPackBoxAlbum> albumTemplate;
    void Fields(engine::FieldList&) override;

    static constexpr const char *flyInState = "songbox_flyingIn", *openState = "songbox_open",
                                *dropState = "songpackbox_drop";
    static constexpr int flyInDurationMs = 2350, openSpawnDelayMs = 2350, dropDurationMs = 1000, albumIntervalMs = 200,
                         extraDropDelayMs = 400;
    static constexpr float frontZ = -1.33f, backZ = 1.33f;  // between which the albums stand
    static constexpr float fanAngle = 40;                   // degrees to both sides, between which they fly
    engine::Task<> Present();
    engine::Task<> Open(int numAlbums);

private:
    engine::Task<> SpawnAlbumsFlyingOut(int numAlbums);
    engine::Task<> Drop(int delayMs);
};

class SongPackRedemptionMusicInfoItem final : public engine::Component {
public:
    engine::Ref<engine::FeedbackSequence> entryAnimator;
    engine::Ref<MusicInfoJacket> musicInfoJacket;
    void Fields(engine::FieldList&) override;
    void Initialize(engine::Asset<MusicInfo> musicInfo);
    engine::Task<> Present(int initialDelay);  // ms
};

class SongPackRewardRedemptionView final : public RewardRedemptionViewBase {
public:
    struct PurchaseResult {
        enum class Status { Success, NotEnoughGems, Failure };
        Status status = Status::Failure;
        std::vector<engine::Asset<MusicInfo>> unlockedMusicInfos = {};
    };
    engine::Ref<SongPackBox> songPackBox;
    engine::Ref<engine::Node> scrollViewPort, contentRoot;
    engine::Ref<engine::LayoutGroup> contentLayoutGroup;
    engine::Ref<engine::ScrollArea> contentScrollRect;
    engine::Asset<SongPackRedemptionMusicInfoItem> songItemTemplate;
    engine::Ref<MusicPreviewController> musicPreviewController;
    engine::Ref<engine::Text> musicTitleLabel, musicAuthorLabel;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    using RewardRedemptionViewBase::Initialize;
    void Initialize(engine::Task<PurchaseSongsResponse> serverTask);
    void Initialize(engine::Task<std::string> serverTask);  // the id of a song that was won; empty: there was none
    engine::Ref<engine::SoundSource> BackgroundAudioSource() override;

private:
    class LayoutPaddingFitter;

    engine::Task<RedemptionResult> RunAnimator() override;
    engine::Task<> DismissAnimator() override { co_return; }
    engine::Task<PurchaseResult> WrapServerTask(engine::Task<PurchaseSongsResponse> serverTask);
    engine::Task<PurchaseResult> WrapMusicInfoIdTask(engine::Task<std::string> serverTask);
    void HandleScroll();

    float blockWidth_ = 0;  // of a cover with the gap after it
    std::optional<engine::Task<PurchaseResult>> redemptionTask_;
    std::vector<engine::Asset<MusicInfo>> unlockedMusicInfos_;
    int lastBlockIndex_ = -1;
};

}  // namespace Durazi
