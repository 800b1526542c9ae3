#include "game/core/view_state.h"

#include <gtest/gtest.h>

using namespace Durazi;

namespace {
struct Page final : AbstractViewState {
    explicit Page(Durazi::ViewIdentifier identifier) : identifier(identifier) {}
    Durazi::ViewIdentifier ViewIdentifier() const override { return identifier; }
    Durazi::ViewIdentifier identifier;
};
}  // namespace

TEST(ViewStates, ForgetPagesThatAreNotComingBack) {
    using enum ViewIdentifier;
    Page home(MainLanding);
    EXPECT_FALSE(home.HasValidNextViewStateOrClear(MusicSelection));
    auto songs = std::make_shared<Page>(MusicSelection), options = std::make_shared<Page>(MusicCustomization);
    home.SetNextViewState(songs);
    songs->SetNextViewState(options);
    EXPECT_TRUE(home.HasValidNextViewStateOrClear(MusicSelection));
    EXPECT_EQ(home.HasValidNextViewStateOrClear({ShopLanding, MusicSelection}), MusicSelection);
    EXPECT_FALSE(options->CancellationToken().IsDone());

    EXPECT_EQ(home.HasValidNextViewStateOrClear({ShopLanding, Profile}), Invalid);
    EXPECT_EQ(home.NextViewState(), nullptr);
    EXPECT_TRUE(songs->CancellationToken().IsDone() && options->CancellationToken().IsDone());
    EXPECT_FALSE(home.CancellationToken().IsDone());
    EXPECT_EQ(int(ActivityTracker), 55);
}
