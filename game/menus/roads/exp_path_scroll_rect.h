// The road of levels: a column for each, with the level's badge between its two rewards. All columns share a context,
// which their page fills with the player's state; what is pressed goes back to the page.
#pragma once
#include "engine/ui/list_view.h"
#include "game/playerdata/player_data_manager.h"

namespace engine {
class Button;
class Image;
}  // namespace engine
namespace Halix::KeyboardNavigation {
class ButtonKeyResponder;
}

namespace Durazi {

class AudioVisualizerBarGroup;
class AudioVisualizerSource;
class ExpPathScrollCell;
class MusicInfoJacket;
class RewardUnlockedParticles;
class ShrinkableParticles;

struct ExpPathRenderingEntry {
    int index = -1;  // of the level: players read one more
    int blockId = -1;
    int expCount = std::numeric_limits<int>::max();  // the level is reached with so much experience
    SimpleReward standardReward{}, premiumReward{};
    const SimpleReward& RewardOf(bool isPremium) const { return isPremium ? premiumReward : standardReward; }
};

struct ExpPathScrollRectContext {
    using Level = PlayerDataManager::ExpPathLevel;
    enum Row { Standard = -1, Badge, Premium };

    engine::Property<std::shared_ptr<BeatmapUnlockData>> beatmapUnlockData{std::make_shared<BeatmapUnlockData>()};
    engine::Property<BitVector> standardBlockRedemptionStatus, premiumBlockRedemptionStatus;  // by block id
    engine::Property<int> nextLevel;                            // the first that isn't reached
    engine::Property<std::optional<Level>> previewingProperty;  // whose song plays
    engine::Property<int> highlightIndexProperty{-1};           // the level that has the focus
    engine::Property<int> currSelectionRowProperty{Badge};      // and the row in its column
    engine::Event<int> onTriggerEvent;                          // Enter, on a level

    std::function<void(int)> onSkipButtonClicked;
    std::function<void(Level, engine::Node&)> onClaimButtonClicked, onCellClicked;  // gems fly from that node
    engine::Ref<AudioVisualizerSource> audioVisualizerSource;

    std::vector<engine::Ref<ExpPathScrollCell>> allCells;
    engine::Task<> PresentAllCells() const;
    engine::Task<> DismissAllCells() const;
};

// One reward. The first press on a song only plays it: what a press does is the page's business.
class ExpPathSimpleRewardCell final : public engine::Component {
public:
    enum class Status { Locked, Ready, Redeemed };

    engine::Ref<engine::Node> spawnAnchor;
    engine::Ref<engine::Button> cellButton, claimButton;
    engine::Ref<MusicInfoJacket> musicInfoJacket;
    engine::Ref<engine::Image> simpleImage;
    engine::Ref<engine::Text> titleLabel, subtitleLabel;
    engine::Ref<engine::Node> lockedIcon, redeemedIcon, activelyPlayingOverlay;
    engine::Ref<AudioVisualizerBarGroup> audioVisualizerBarGroup;
    engine::Ref<RewardUnlockedParticles> unlockedParticles;
    engine::Ref<ShrinkableParticles> activelyPlayingParticles;
    float particleContainerWidth = 144;
    engine::Ref<Halix::KeyboardNavigation::ButtonKeyResponder> highlightLayer;  // how it looks with the focus
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    static bool IsValidReward(const SimpleReward& reward);  // there is something to press

    void SetUp(const SimpleReward& reward);
    void SetStatus(Status status);
    void SetIsPreviewing(bool value) { activelyPlayingOverlay->SetActive(value); }
    void Trigger() { onCellButton.Raise(*spawnAnchor); }
    // Its lights come and go with the page.
    engine::Task<> Present();
    engine::Task<> Dismiss();

    engine::Event<engine::Node&> onCellButton, onClaimButton;

private:
    Status currStatus_ = Status::Locked;
};

class ExpPathScrollCell final : public engine::ListCell<ExpPathRenderingEntry, ExpPathScrollRectContext> {
public:
    engine::Ref<ExpPathSimpleRewardCell> standardCell, premiumCell;
    engine::Ref<Halix::KeyboardNavigation::ButtonKeyResponder> highlightLayer;
    engine::Ref<engine::Image> levelBadge;
    engine::Ref<engine::Button> levelButton;
    engine::Ref<engine::Text> levelValueLabel;
    engine::Ref<engine::Node> lockedMask, gemIcon;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    void SetContext(ExpPathScrollRectContext& context) override;
    void Initialize() override;
    void UpdateContent(const ExpPathRenderingEntry& entry) override;
    engine::Task<> Present();
    engine::Task<> Dismiss();

private:
    ExpPathSimpleRewardCell& CellOf(bool isPremium) const { return isPremium ? *premiumCell : *standardCell; }
    bool IsRedeemed(bool isPremium) const;
    void ShowProgress();
    void ShowPreview();
    void HandleHighlight();
    void HandleTriggerEvent(int index);
    void HandleLevelButton();

    ExpPathRenderingEntry entry_;
};

class ExpPathScrollRect final : public engine::ListView<ExpPathRenderingEntry, ExpPathScrollRectContext> {};

}  // namespace Durazi
