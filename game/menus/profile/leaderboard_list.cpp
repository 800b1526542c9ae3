#include "game/menus/profile/leaderboard_list.h"

#include "engine/ui/button.h"
#include "engine/ui/image.h"
#include "game/content/config/app_info.h"
#include "game/menus/results/number_counter.h"
#include "game/shell/main_top_bar.h"

template struct engine::Registered<Durazi::LeaderboardScrollCell>;
template struct engine::Registered<Durazi::LeaderboardScrollView>;

namespace Durazi {

static constexpr const char* longHyphen = "–";

static std::string CountText(int count) {
    return FormatNumber("{0:N0}", float(count));
}

// ---- rows

void LeaderboardScrollCell::LoadingSpec::AlphaSpec::Fields(engine::FieldList& f) {
    FIELDS(f, loadingAlpha, readyAlpha, graphics);
}
void LeaderboardScrollCell::LoadingSpec::Fields(engine::FieldList& f) {
    FIELDS(f, alphaSpecs);
}
void LeaderboardScrollCell::LoadingSpec::Show(bool isLoading, float seconds) const {
    for (auto& spec : alphaSpecs)
        for (auto& graphic : spec.graphics)
            graphic->CrossFadeAlpha(isLoading ? spec.loadingAlpha : spec.readyAlpha, seconds);
}

void LeaderboardScrollCell::Fields(engine::FieldList& f) {
    FIELDS(f, playerName, rankNumber, percentageText, valueText, slashRatingText, catchRatingText, allPerfectCountLabel,
           fullComboCountLabel, clearCountLabel, playerIcon, leaderboardCellButton);
    FIELDS(f, valueSigns, percentageSection, detailRatingSection, achievementSection, allPerfectSection,
           fullComboSection, clearSection, ratingTierList, rankLoadingSpec, statsLoadingSpec, profileLoadingSpec,
           profilePicItemDatabase);
}
void LeaderboardScrollCell::Initialize() {
    leaderboardCellButton->interactable = bool(GetContext().onCellClicked);
    leaderboardCellButton->clicked.Add(*this, [this] {
        if (GetContext().onCellClicked) GetContext().onCellClicked(Index());
    });
}

// The first look is there at once; later ones fade in.
void LeaderboardScrollCell::HandleLoadingState(LoadingState& state, const LoadingSpec& spec, bool isLoading) {
    const LoadingState next = isLoading ? LoadingState::Loading : LoadingState::Ready;
    if (next == state) return;
    spec.Show(isLoading, state == LoadingState::Uninitialized ? 0 : LoadingSpec::fadeDuration);
    state = next;
}

void LeaderboardScrollCell::UpdateContent(const LeaderboardRenderingEntry& entry) {
    HandleLoadingState(rankLoadingState_, rankLoadingSpec, entry.rankPosition == -1);
    HandleLoadingState(statsLoadingState_, statsLoadingSpec, entry.statsValue < 0);
    HandleLoadingState(profileLoadingState_, profileLoadingSpec, !entry.playerProfile);
    ShowRank(entry);
    ShowValue(entry);
    ShowProfile(entry.playerProfile.get());
}

// Beyond the first hundred places it tells among which part of all players one is.
void LeaderboardScrollCell::ShowRank(const LeaderboardRenderingEntry& entry) {
    constexpr int lastShownPlace = 100;
    const int rank = entry.rankPosition, players = entry.numLeaderboardEntries;
    rankNumber->GetNode().SetActive(rank < lastShownPlace);
    percentageSection->SetActive(rank >= lastShownPlace);
    if (rank < lastShownPlace) {
        rankNumber->text = rank < 0 ? longHyphen : std::to_string(rank + 1);
        return;
    }
    const int64_t percent = players > 0 ? (int64_t(100) * rank + players + 99) / players : 0;
    percentageText->text = std::to_string(std::min<int64_t>(percent, 100)) + "%";
}

void LeaderboardScrollCell::ShowValue(const LeaderboardRenderingEntry& entry) {
    const bool isRating = entry.leaderboardType == LeaderboardType::Rating;
    const auto& signs = valueSigns->Children();
    for (size_t i = 0; i < signs.size(); ++i) signs[i]->SetActive(i == size_t(entry.leaderboardType));
    detailRatingSection->SetActive(isRating);
    achievementSection->SetActive(!isRating);

    const int value = entry.statsValue;
    const size_t tier = std::min(size_t(std::max(value, 0) / 1000), ratingTierList.size() - 1);
    for (size_t i = 0; i < ratingTierList.size(); ++i) ratingTierList[i]->SetActive(i == tier);
    valueText->text = value < 0 ? longHyphen : isRating ? MiniProfile::RatingText(value, 17, 14) : CountText(value);
}

void LeaderboardScrollCell::ShowProfile(const LeaderboardPlayerProfile* player) {
    const RemoteProfile profile = player ? player->remoteProfile.value_or(RemoteProfile()) : RemoteProfile();
    playerName->text = profile.playerName;
    playerIcon->sprite = player ? profilePicItemDatabase->GetProfileSprite(profile.profilePicId) : nullptr;
    playerIcon->SetEnabled(player != nullptr);

    // The counts of a player include the better ones.
    const auto show = [player](engine::Node& section, engine::Text& label, int count) {
        section.SetActive(!player || count > 0);
        label.text = player ? CountText(count) : longHyphen;
    };
    const LeaderboardPlayerProfile counts = player ? *player : LeaderboardPlayerProfile();
    show(*allPerfectSection, *allPerfectCountLabel, counts.allPerfectCount);
    show(*fullComboSection, *fullComboCountLabel, counts.fullComboCount - counts.allPerfectCount);
    show(*clearSection, *clearCountLabel, counts.clearCount - counts.fullComboCount);
    slashRatingText->text = player ? MiniProfile::RatingText(player->slashRating, 13, 11) : longHyphen;
    catchRatingText->text = player ? MiniProfile::RatingText(player->catchRating, 13, 11) : longHyphen;
}

// ---- their list

void LeaderboardScrollView::UpdateSelection(int index) {
    if (std::exchange(context.selectedIndex, index) != index) Refresh();
}
engine::Task<> LeaderboardScrollView::ScrollTo(int index, float duration, engine::Easing ease, Alignment alignment) {
    UpdateSelection(index);
    return PooledList::ScrollTo(PositionOf(index, float(alignment) / 2), duration, ease);
}
void LeaderboardScrollView::JumpTo(int index, Alignment alignment) {
    ScrollTo(index, 0, engine::Easing::Linear, alignment).Forget();
}

}  // namespace Durazi
