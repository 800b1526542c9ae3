// The first page and the sign-in, as their templates make them, and the ways out of the game.
#include "game/menus/home/welcome_screen_view.h"

#include "engine/base/storage.h"
#include "engine/input/input.h"
#include "engine/program/application.h"
#include "engine/ui/button.h"
#include "engine/ui/canvas.h"
#include "game/core/animation_utils.h"
#include "game/core/edition.h"
#include "game/menus/home/login_view.h"
#include "game/playerdata/player_data_manager.h"
#include "game/playerdata/records/player_preference.h"
#include "game/ui/widgets/video_player.h"
#include "tests/game/shell/view_stack.h"

using namespace Durazi;
using engine::Key;
using engine::Ref;

namespace {

// The welcome page over its film, with counters for its two ways onward.
struct Welcome : ViewStack {
    const Edition before = CurrentEdition();
    Ref<engine::Node> film;
    Ref<WelcomeScreenView> view;
    int starts = 0, signIns = 0;

    // The stored key, the edition and the application are shared by the whole process, so each is
    // put back, also after a case that has quit the game.
    ~Welcome() override {
        engine::Prefs().Delete(WelcomeScreenView::showLoginScreenKey);
        SetEdition(before);
        engine::App().Start({});
    }
    // The edition comes first because the page settles its buttons by it. May be called again
    // within a case: film and view then stand for the newest pair.
    void Open(Edition edition) {
        SetEdition(edition);
        film = Instantiate(*library.Load<engine::Node>("menus/home/film"), world.Root());
        view = Instantiate(*library.Load<WelcomeScreenView>("menus/home/welcome"), root);
        view->Initialize(true, film->Get<engine::Canvas>(), film->Get<VideoPlayer>());
        view->StartButtonClicked.Add(*view, [this](auto&) { ++starts; });
        view->LoginStartButtonClicked.Add(*view, [this] { ++signIns; });
        manager->PushView(view).Forget();
        Run(2);
    }
    // What can be pressed, of start, sign-in and guest.
    std::string Offers() {
        std::string offers;
        // Always in the order s, i, g. A button counts only if it and all its parents are active
        // and it can be pressed.
        for (auto& [button, letter] :
             {std::pair(&view->tapToStartButton, 's'), {&view->signInButton, 'i'}, {&view->continueAsGuestButton, 'g'}})
            if (IsSeen(*button) && (*button)->interactable) offers += letter;
        return offers;
    }
    void Press(Key key) {
        engine::Inputs().Press(key);
        engine::Inputs().Release(key);
        // The second after each key is part of the timing in the cases below.
        Run(1);
    }
    static bool IsSeen(const auto& part) { return part->GetNode().IsActiveInHierarchy(); }
};

// A service that knows the player, and a server that may be out of order.
struct Service final : ISocialLoginControllerBase {
    // Empty stands for a player who closed the service's own dialog without signing in.
    std::optional<UserAuthInfo> identity = UserAuthInfo{"proof", "kim"};
    bool isNewAccount = false, isServerDown = false;
    int logins = 0;
    std::string opened;

    engine::Task<std::optional<UserAuthInfo>> Login() override {
        // Counted before the wait, so an attempt shows even if nothing comes of it.
        ++logins;
        co_await engine::Seconds(.5);
        co_return identity;
    }
    engine::Task<bool> OpenAccount(UserAuthInfo shown) override {
        if (isServerDown) throw std::runtime_error("no answer");
        // Appended and not assigned: an account opened twice would read "proofproof".
        opened += shown.authCode;
        co_return isNewAccount;
    }
    engine::Task<bool> IsUserIdAlreadyLinkedToAccount(std::string) override { co_return false; }
    engine::Task<> BindAccountToSocialPlatform(UserAuthInfo) override { co_return; }
    engine::Task<> UnlinkAccount(UserAccountInfo) override { co_return; }
    void SetAccountInfo(UserAccountInfo&, const UserAuthInfo&) const override {}
    void ClearAccountInfo(UserAccountInfo&) const override {}
    bool IsSupportedInCurrentPlatform() const override { return true; }
};

}  // namespace

TEST_F(Welcome, StartsUnlessTheGameIsStartingAlready) {
    Open(Edition::Desktop);
    // The film lies exactly one layer beneath the page.
    EXPECT_EQ(film->Get<engine::Canvas>()->sortingOrder, view->GetNode().Get<engine::Canvas>()->sortingOrder - 1);
    Press(Key::Enter);
    EXPECT_EQ(starts, 1);
    // While the game loads, the page takes neither Enter as another start nor Escape as a wish to
    // leave.
    view->ShowLoading();
    EXPECT_TRUE(IsSeen(view->loadingBlinker));
    EXPECT_FALSE(IsSeen(view->tapToStartBlinker));
    Press(Key::Enter);
    EXPECT_EQ(starts, 1);
    Press(Key::Escape);
    EXPECT_EQ(manager->TopViewIdentifier(), ViewIdentifier::WelcomeScreen) << "too late";
    view->ShowDefault();
    view->tapToStartButton->clicked.Raise();
    EXPECT_EQ(starts, 2);

    manager->PopView().Forget();
    Run(1);
    // Popping the page destroys the film too, although it hangs at the root of the world, and so
    // the reference turns empty.
    EXPECT_FALSE(film) << "it belongs to the page";
}

TEST_F(Welcome, IsLeftOnlyOnPurpose) {
    struct {
        Edition edition;
        std::vector<Key> keys;
        // Seconds to wait after the last key, on top of the one that Press runs for each.
        double pause;
        bool leaves;
    } const cases[] = {
        {Edition::BrevantTv, {Key::Escape}, 3.5, false},
        {Edition::BrevantTv, {Key::Escape, Key::Escape}, 1, true},
        {Edition::AndroidTv, {Key::Escape, Key::Escape}, 1, false},
        {Edition::AndroidTv, {Key::Escape, Key::Enter}, 1, true},
        {Edition::Marvane, {Key::Escape}, 0, true},
        {Edition::Desktop, {Key::Escape, Key::Enter}, 1, true},
        {Edition::Android, {Key::Escape, Key::Enter}, 1, false},
    };
    // The first two rows want Escape twice, and one alone has no effect even after 4.5 seconds.
    // Android TV and desktop want Escape confirmed by Enter, and on Android TV a second Escape
    // takes it back. On phones the same keys don't leave.
    for (auto& [edition, keys, pause, leaves] : cases) {
        // Clears the quit of the row before, which IsQuitting would otherwise still report.
        engine::App().Start({});
        Open(edition);
        EXPECT_EQ(view->tapToStartBlock->IsActive(), PlayerDataManager::UseTvBehaviour());
        for (const Key key : keys) Press(key);
        Run(pause);
        EXPECT_EQ(engine::App().IsQuitting(), leaves) << int(edition) << " " << keys.size();
        // Holds in every row: whatever Escape brought up is gone again by the end.
        EXPECT_EQ(manager->TopViewIdentifier(), ViewIdentifier::WelcomeScreen);
    }
}

TEST_F(Welcome, PhonesOfferToSignInUntilThePlayerHasStarted) {
    Open(Edition::Android);
    EXPECT_EQ(Offers(), "ig") << "nobody has played here";
    view->continueAsGuestButton->clicked.Raise();
    EXPECT_EQ(starts, 1);
    view->ShowLoading();
    EXPECT_EQ(Offers(), "");
    // The guest has started once, so after loading only the plain start comes back and not the
    // offer to sign in.
    view->ShowDefault();
    EXPECT_EQ(Offers(), "s");

    PlayerDataManager::Instance()->ScopedPlayerPreferenceModification(
        [](auto& preference) { preference.appState.MarkTutorialExited(GameModeType::Catch); });
    Open(Edition::Android);
    EXPECT_EQ(Offers(), "s");
    // The stored wish for the sign-in outweighs the finished tutorial on a phone. The desktop page
    // below ignores it, though it is still set.
    engine::Prefs().SetInt(WelcomeScreenView::showLoginScreenKey, 1);
    Open(Edition::Android);
    EXPECT_EQ(Offers(), "ig");
    Open(Edition::Desktop);
    EXPECT_EQ(Offers(), "s");
}

TEST_F(Welcome, ASignInHappensOnceAndCanBeTriedAgain) {
    auto& player = *PlayerDataManager::Instance();
    // The player owns the services; the references let the test change their answers and stay
    // valid while the controllers are in place.
    auto& google = static_cast<Service&>(*(player.googleLoginController = std::make_unique<Service>()));
    auto& facebook = static_cast<Service&>(*(player.facebookLoginController = std::make_unique<Service>()));
    Open(Edition::Android);
    view->signInButton->clicked.Raise();
    Run(2);
    ASSERT_EQ(manager->TopViewIdentifier(), ViewIdentifier::LoginView);
    auto& page = dynamic_cast<LoginView&>(manager->TopView());
    const auto press = [this](const engine::Ref<engine::Button>& button) {
        button->clicked.Raise();
        Run(3);
    };

    facebook.identity.reset();  // the player changes their mind
    press(page.signInWithFacebookButton);
    EXPECT_EQ(manager->TopViewIdentifier(), ViewIdentifier::LoginView);

    // Google still knows the player, but opening the account throws. The error dialog closes with
    // Enter and leads back to the sign-in with nothing counted.
    google.isServerDown = true;
    press(page.signInWithGoogleButton);
    EXPECT_EQ(manager->TopViewIdentifier(), ViewIdentifier::Dialog);
    Press(Key::Enter);
    EXPECT_EQ(manager->TopViewIdentifier(), ViewIdentifier::LoginView);
    EXPECT_EQ(signIns, 0);

    google.isServerDown = false;
    // No frame runs between the two clicks, so the second falls into the half second in which the
    // first is still waiting. It must be ignored: the one Facebook login counted is the earlier
    // one that was given up.
    page.signInWithGoogleButton->clicked.Raise();
    press(page.signInWithFacebookButton);
    EXPECT_EQ(google.opened, "proof");
    EXPECT_EQ(facebook.logins, 1);
    EXPECT_EQ(signIns, 1);
    EXPECT_TRUE(player.PlayerPreference().appState.HasExitFromTutorial()) << "whoever has an account knows the game";
}
