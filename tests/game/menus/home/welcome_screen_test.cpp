// The first page, as its template makes it, and the ways out of the game.
#include "game/menus/home/welcome_screen_view.h"

#include "engine/input/input.h"
#include "engine/program/application.h"
#include "engine/ui/button.h"
#include "engine/ui/canvas.h"
#include "game/core/animation_utils.h"
#include "game/core/edition.h"
#include "game/ui/widgets/video_player.h"
#include "tests/game/shell/view_stack.h"

using namespace Durazi;
using engine::Key;
using engine::Ref;

namespace {

struct Welcome : ViewStack {
    const Edition before = CurrentEdition();
    Ref<engine::Node> film;
    Ref<WelcomeScreenView> view;
    int starts = 0;

    ~Welcome() override {
        SetEdition(before);
        engine::App().Start({});
    }
    void Open(Edition edition) {
        SetEdition(edition);
        film = Instantiate(*library.Load<engine::Node>("menus/home/film"), world.Root());
        view = Instantiate(*library.Load<WelcomeScreenView>("menus/home/welcome"), root);
        view->Initialize(true, film->Get<engine::Canvas>(), film->Get<VideoPlayer>());
        view->StartButtonClicked.Add(*view, [this](auto&) { ++starts; });
        manager->PushView(view).Forget();
        Run(2);
    }
    void Press(Key key) {
        engine::Inputs().Press(key);
        engine::Inputs().Release(key);
        Run(1);
    }
    static bool IsSeen(const auto& part) { return part->GetNode().IsActiveInHierarchy(); }
};

}  // namespace

TEST_F(Welcome, StartsUnlessTheGameIsStartingAlready) {
    Open(Edition::Desktop);
    EXPECT_EQ(film->Get<engine::Canvas>()->sortingOrder, view->GetNode().Get<engine::Canvas>()->sortingOrder - 1);
    Press(Key::Enter);
    EXPECT_EQ(starts, 1);
    view->ShowLoading();
    EXPECT_TRUE(IsSeen(view->loadingBlinker));
    EXPECT_FALSE(IsSeen(view->tapToStartBlinker));
    Press(Key::Enter);
    EXPECT_EQ(starts, 1);
    view->ShowDefault();
    Press(Key::Escape);
    EXPECT_EQ(manager->TopViewIdentifier(), ViewIdentifier::WelcomeScreen) << "only televisions have a way back here";
    view->tapToStartButton->clicked.Raise();
    EXPECT_EQ(starts, 2);

    manager->PopView().Forget();
    Run(1);
    EXPECT_FALSE(film) << "it belongs to the page";
}

TEST_F(Welcome, TelevisionsLeaveOnlyOnPurpose) {
    struct {
        Edition edition;
        std::vector<Key> keys;
        double pause;
        bool leaves;
    } const cases[] = {
        {Edition::BrevantTv, {Key::Escape}, 3.5, false},
        {Edition::BrevantTv, {Key::Escape, Key::Escape}, 1, true},
        {Edition::AndroidTv, {Key::Escape, Key::Escape}, 1, false},
        {Edition::AndroidTv, {Key::Escape, Key::Enter}, 1, true},
        {Edition::Marvane, {Key::Escape}, 0, true},
    };
    for (auto& [edition, keys, pause, leaves] : cases) {
        engine::App().Start({});
        Open(edition);
        EXPECT_TRUE(view->tapToStartBlock->IsActive());
        EXPECT_FALSE(IsSeen(view->tapToStartButton));
        for (const Key key : keys) Press(key);
        Run(pause);
        EXPECT_EQ(engine::App().IsQuitting(), leaves) << int(edition) << " " << keys.size();
        EXPECT_EQ(manager->TopViewIdentifier(), ViewIdentifier::WelcomeScreen);
    }
}
