// The rows of a leaderboard. Each fades in as its rank, its value and its player become known.
#pragma once
#include "engine/ui/list_view.h"
#include "game/playerdata/backend/cloud_records.h"

namespace engine {
class Button;
class Image;
}  // namespace engine

namespace Durazi {

class ProfilePicItemDatabase;

enum class LeaderboardType { Stars, Calories, Rating };

struct LeaderboardRenderingEntry {
    LeaderboardType leaderboardType = LeaderboardType::Stars;
    int statsValue = -1, rankPosition = -1;                                   // -1: not known yet; the best rank is 0
    int numLeaderboardEntries = 0;                                            // players on the whole board
    std::shared_ptr<const LeaderboardPlayerProfile> playerProfile = nullptr;  // null: not known yet
};

struct LeaderboardContext {
    int selectedIndex = -1;
    std::function<void(int)> onCellClicked;  // with the row; none: a click does nothing
};

class LeaderboardScrollCell final : public engine::ListCell<LeaderboardRenderingEntry, LeaderboardContext> {
public:
    // How a part of the row looks before and after its data have come.
    struct LoadingSpec {
        struct AlphaSpec {
            float loadingAlpha = .3f, readyAlpha = 1;
            std::vector<engine::Ref<engine::Graphic>> graphics;
            void Fields(engine::FieldList& f);
        };
        static constexpr float fadeDuration = .5f;  // seconds
        std::vector<AlphaSpec> alphaSpecs;
        void Show(bool isLoading, float seconds) const;
        void Fields(engine::FieldList& f);
    };
    engine::Ref<engine::Text> playerName, rankNumber, percentageText, valueText, slashRatingText, catchRatingText,
        allPerfectCountLabel, fullComboCountLabel, clearCountLabel;
    engine::Ref<engine::Image> playerIcon;
    engine::Ref<engine::Button> leaderboardCellButton;
    engine::Ref<engine::Node> valueSigns;  // what stands before the value: a child for each board, in their order
    engine::Ref<engine::Node> percentageSection, detailRatingSection, achievementSection, allPerfectSection,
        fullComboSection, clearSection;
    std::vector<engine::Ref<engine::Node>> ratingTierList;  // one for each thousand of rating; the last one stays
    LoadingSpec rankLoadingSpec, statsLoadingSpec, profileLoadingSpec;
    engine::Asset<ProfilePicItemDatabase> profilePicItemDatabase;
    void Fields(engine::FieldList&) override;

    void Initialize() override;
    void UpdateContent(const LeaderboardRenderingEntry& entry) override;

private:
    enum class LoadingState { Uninitialized, Loading, Ready };
    static void HandleLoadingState(LoadingState& state, const LoadingSpec& spec, bool isLoading);
    void ShowRank(const LeaderboardRenderingEntry& entry);
    void ShowValue(const LeaderboardRenderingEntry& entry);
    void ShowProfile(const LeaderboardPlayerProfile* player);

    LoadingState rankLoadingState_{}, statsLoadingState_{}, profileLoadingState_{};
};

class LeaderboardScrollView final : public engine::ListView<LeaderboardRenderingEntry, LeaderboardContext> {
public:
    enum class Alignment { Upper, Middle, Lower };

    void UpdateData(std::vector<LeaderboardRenderingEntry> rows) { UpdateContents(std::move(rows)); }
    void OnCellClicked(std::function<void(int)> callback) { context.onCellClicked = std::move(callback); }
    engine::Task<> ScrollTo(int index, float duration, engine::Easing ease, Alignment alignment = Alignment::Middle);
    engine::Task<> ScrollToTop(float duration, engine::Easing ease) {
        return ScrollTo(0, duration, ease, Alignment::Upper);
    }
    engine::Task<> ScrollToBottom(float duration, engine::Easing ease) {
        return ScrollTo(Count() - 1, duration, ease, Alignment::Upper);
    }
    void JumpTo(int index, Alignment alignment = Alignment::Middle);

private:
    void UpdateSelection(int index);
};

}  // namespace Durazi
