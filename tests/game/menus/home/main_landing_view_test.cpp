// Home with its stage, as its template makes them.
#include "game/menus/home/main_landing_view.h"

#include "engine/graphics/camera.h"
#include "engine/graphics/draw.h"
#include "engine/input/input.h"
#include "engine/program/content.h"
#include "engine/ui/button.h"
#include "game/character/avatar_super_manager.h"
#include "game/character/key_poses.h"
#include "game/core/edition.h"
#include "game/core/singleton_spawner.h"
#include "game/devtools/players.h"
#include "game/menus/home/mode_selection_stage.h"
#include "game/playerdata/player_data_manager.h"
#include "game/playerdata/records/player_preference.h"
#include "game/shell/dialog_view.h"
#include "game/shell/dialogs.h"
#include "game/shell/survey_dialog_view.h"
#include "game/shell/view_manager.h"
#include "game/stage/hand_ball_manager.h"

using namespace Durazi;
using engine::Ref;

namespace {

// The state that home is told it comes from: Empty, so no real page lies behind it.
struct Start final : AbstractViewState {
    Durazi::ViewIdentifier ViewIdentifier() const override { return Durazi::ViewIdentifier::Empty; }
};
// A page to lay over home. Its own Present and Dismiss end at once, so a wait in a test is for
// home or for the view manager, not for the cover.
struct Cover final : View {
    ViewIdentifier Identifier() const override { return ViewIdentifier::MusicSelection; }
    ControlConfig Controls() const override { return ControlConfig::None; }
    engine::Task<> Present(bool) override { co_return; }
    engine::Task<> Dismiss(bool) override { co_return; }
};

// The members build on each other from top to bottom: the world needs the loop, and
// PlayerDataManager::Instance() is asked for only after the common singletons are in the world.
struct Home : testing::Test {
    engine::FrameLoop loop;
    engine::Library library{engine::AssetFolder()};
    engine::World world{loop};
    engine::Node& services = Instantiate(*library.Load<engine::Node>("singletons/common"), world.Root());
    GameConfigsManager& configs = world.Root().AddChild("configs").Add<GameConfigsManager>();
    PlayerDataManager& player = *PlayerDataManager::Instance();
    Start start;
    engine::Property<engine::vec2> latLong;
    Ref<ViewManager> views;
    Ref<MainLandingView> home;

    Home() {
        engine::SetScreenSize({1280, 720});
        engine::AddContent(library);
        configs.catchModeInfo = library.Load<GameModeInfo>("config/catch_mode");
        configs.slashModeInfo = library.Load<GameModeInfo>("config/slash_mode");
        // The mode is set before home exists, so that the stage starts at the slash camera and the
        // tests have a known place to fly from.
        player.appViewState.selectedGameMode.Set(GameModeType::Slash);
        BecomeKnownPlayer();
        // A template made on the spot. Instantiate puts a copy into the world, and the manager
        // kept in views is that of the copy, because design itself ends with the constructor.
        engine::Node design("views");
        design.Add<ViewManager>().controlPanel = world.Root().AddChild("bar").Add<EmptyTopLevelControlPanel>();
        views = Instantiate(design, world.Root()).Get<ViewManager>();
        home = Instantiate(*library.Load<MainLandingView>("menus/home/home"), views->GetNode());
        home->Initialize(start, latLong);
        views->PushView(home, false).Forget();
        Run(0.1);
    }
    // Singletons outlive a fixture unless they are ended here; the next case would otherwise get
    // the player of this one.
    ~Home() override { SingletonSpawner::KillAllSingletons(); }
    void Run(double seconds) {
        // Steps of 0.05 seconds. The small allowance keeps rounding from adding a frame: twenty
        // steps may sum to a hair under 1, which would otherwise start a twenty-first.
        for (double time = 0; time < seconds - 1e-6; time += 0.05) loop.Run(0.05);
    }
    MainLandingViewAvatarModels& Stage() { return *world.Root().GetInTree<MainLandingViewAvatarModels>().at(0); }
    float CameraX() { return Stage().avatarCamera->GetNode().position.x; }
};

}  // namespace

// Positions are measured as a share of the way, 0 at the slash camera and 1 at the catch camera,
// so the checks hold wherever the designer puts the two.
TEST_F(Home, FliesToTheStageOfTheMode) {
    const float slash = Stage().slashCameraTransform->position.x,
                way = Stage().catchCameraTransform->position.x - slash;
    EXPECT_EQ(CameraX(), slash);
    auto& mode = player.appViewState.selectedGameMode;
    mode.Set(GameModeType::Catch);
    Run(0.15);
    // Turned back after three frames, a little over half way. The camera must start back from
    // there, neither jumping to an end nor finishing the first flight.
    mode.Set(GameModeType::Slash);  // on the way
    const float turn = (CameraX() - slash) / way;
    EXPECT_NEAR(turn, 0.56f, 0.1f);
    Run(0.05);
    // One frame later the camera may be no further towards catch than where it turned, give or
    // take a hundredth of the way.
    EXPECT_LT((CameraX() - slash) / way, turn + 0.01f);
    Run(1);
    EXPECT_NEAR(CameraX(), slash, 1e-3f);
    // There is no mode 7. The failure is kept in the task and comes out when Result() is asked
    // for.
    EXPECT_THROW((void)Stage().PlayToModeAnimation(GameModeType(7)).Result(), std::out_of_range);

    // Whoever comes back without an animation doesn't wait for a flight.
    views->PushView(world.Root().AddChild("cover").Add<Cover>()).Forget();
    // Long enough for the cover to arrive, after which the stage camera is switched off.
    Run(1.5);
    EXPECT_FALSE(Stage().avatarCamera->IsActiveAndEnabled());
    // No frame runs between this and the checks, so home must be active and its camera in place
    // within the call itself.
    views->PopView(false).Forget();
    EXPECT_TRUE(home->IsActive());
    EXPECT_EQ(CameraX(), slash);
}

TEST_F(Home, ShowsTheCharacterThatWasChosenLast) {
    // Makes all the choices without a frame between them, so that their loading overlaps, then
    // lists the characters on the catch stage followed by those on the slash stage. A character
    // left over from an earlier choice would show up as an extra name.
    const auto shownAfter = [this](std::initializer_list<AvatarType> choices) {
        for (const AvatarType type : choices) Stage().SetAvatars(type);
        Run(1);
        std::string names;
        for (const GameModeType mode : {GameModeType::Catch, GameModeType::Slash})
            for (auto* character : Stage().GetStageTransform(mode).GetInTree<AvatarSuperManager>())
                names += character->GetNode().name + " ";
        return names;
    };
    using enum AvatarType;
    Run(0.5);
    EXPECT_EQ(shownAfter({Male, Female, Male}), "male male ");
    // Swaps in an empty configuration in which no character can be found and keeps the real one to
    // put back.
    const auto config = std::exchange(Stage().characters->avatarConfig, std::make_shared<AvatarConfig>());
    EXPECT_EQ(shownAfter({Female}), "") << "the old one leaves before the new one, which is lost, is loaded";
    Stage().characters->avatarConfig = config;
    // The same choice as the one that failed: a failure must not be remembered as the character
    // shown, or this call would change nothing.
    EXPECT_EQ(shownAfter({Female}), "female female ") << "it is tried again";
}

TEST_F(Home, LetsCharactersDanceInTheirOwnWay) {
    // The character's template carries the animator, timelines and ball templates; the test hands
    // them to the landing component by hand, and all must be set before Initialize.
    auto& person = *Instantiate(*library.Load<engine::Node>("characters/male"), world.Root()).Get<AvatarSuperManager>();
    auto& character = person.GetNode().Add<MainLandingViewAvatar>();
    character.director = person.avatarAnimator;
    character.catchTimeline = person.catchLandingTimeline;
    character.slashTimeline = person.slashLandingTimelineStanding;
    character.leftHandBallManager = Instantiate(*person.leftHandBallTemplate, person.GetNode());
    character.rightHandBallManager = Instantiate(*person.rightHandBallTemplate, person.GetNode());
    // Slash first, then catch on the same character, so the second round also proves that
    // Initialize undoes what the first one switched on.
    for (GameModeType mode : {GameModeType::Slash, GameModeType::Catch}) {
        const bool isCatch = mode == GameModeType::Catch;
        character.Initialize(mode);
        EXPECT_EQ(person.avatarAnimator->keyPoses, isCatch ? character.catchTimeline : character.slashTimeline);
        // The left hand is checked for its catch ball and the right hand for its slash ball; each
        // may be active in its own mode only.
        EXPECT_EQ(character.leftHandBallManager->catchLandingHandBall->IsActive(), isCatch);
        EXPECT_EQ(character.rightHandBallManager->slashLandingHandBall->IsActive(), !isCatch);
    }

    auto& copies = person.GetNode().Add<MainLandingViewAvatarConfig>();
    copies.director = person.avatarAnimator;
    // The pointers differ while the number of keys agrees: the animator gets a copy of the
    // timeline and not the timeline that was passed in.
    copies.Initialize(*character.slashTimeline);
    EXPECT_NE(person.avatarAnimator->keyPoses, character.slashTimeline);
    EXPECT_EQ(person.avatarAnimator->keyPoses->keys.size(), character.slashTimeline->keys.size());
}

// Each event adds a word, so the final string shows both which events came and in which order.
TEST_F(Home, LeadsOnOnlyWhileItIsOnTop) {
    std::string opened;
    home->QuickPlayClicked.Add(*home, [&] { opened += "play "; });
    home->ShopClicked.Add(*home, [&] { opened += "shop "; });
    home->ProfileClicked.Add(*home, [&] { opened += "profile "; });
    // The number of players is written before the game starts. As the mode is Slash, the press
    // also marks the slash music selection as seen.
    home->quickPlay2PButton->clicked.Raise();
    EXPECT_TRUE(player.appViewState.isTwoPlayerGame.Get());
    EXPECT_TRUE(player.PlayerPreference().appState.hasSeenSlashMusicSelection);
    home->quickPlay1PButton->clicked.Raise();
    EXPECT_FALSE(player.appViewState.isTwoPlayerGame.Get());
    // The answer says whether home took the button: Profile is its own and raises the event, Retry
    // is left alone.
    EXPECT_TRUE(home->OnControlButton(TopLevelControlPanel::ButtonKind::Profile));
    EXPECT_FALSE(home->OnControlButton(TopLevelControlPanel::ButtonKind::Retry));
    // With the cover on top, a click on the shop button must go nowhere, so "shop" is missing from
    // the string.
    views->PushView(world.Root().AddChild("cover").Add<Cover>(), false).Forget();
    home->shopButton->clicked.Raise();
    EXPECT_EQ(opened, "play play profile ");
}

TEST_F(Home, CoversTheMenusOnceWhenThisVersionIsRefused) {
    views->PushView(world.Root().AddChild("cover").Add<Cover>()).Forget();
    auto& isSupported = player.BackendController().appVersionSupportedProperty;
    // No frame has run since the push, so the refusal arrives in the middle of a transition and
    // the dialog has to wait its turn.
    isSupported.Set(false);  // while the cover still moves
    Run(2);
    // Supported and refused again while the dialog is already up: there must still be one dialog,
    // not two.
    isSupported.Set(true);
    isSupported.Set(false);
    Run(1);
    const auto dialogs = views->GetNode().GetInTree<AppVersionNotSupportedDialogView>();
    ASSERT_EQ(dialogs.size(), 1u);
    EXPECT_TRUE(dialogs[0]->IsActive());
    // The way back is closed: the dialog has to stay after it, since this version can't go on.
    dialogs[0]->KeyResponder()->HandleBack();
    Run(1);
    EXPECT_TRUE(dialogs[0]->IsActive());
}

// Players of phones come from their first lesson, and home is as new as here.
TEST_F(Home, PointsAtTheWayToTheFirstSong) {
    Instantiate(*library.Load<engine::Node>("ui/tooltips"), world.Root());
    int songs = 0;
    home->QuickPlayClicked.Add(*home, [&songs] { ++songs; });
    // The edition is global, so it is put back once the tooltip has been set up for a phone.
    const Edition before = CurrentEdition();
    SetEdition(Edition::Android);
    // Home has been on top since the constructor, under the former edition. Calling this by hand
    // lets it decide again as on a phone.
    home->ViewDidBecomeTopView(true);
    Run(2.1);
    SetEdition(before);
    engine::TakePicture(world, 1280, 720);  // which lays it out
    const engine::Node& button = home->quickPlay1PButton->GetNode();
    // The centre of the button is taken from its own space to that of the world, which gives a
    // true place only after the layout above.
    engine::Inputs().MovePointer(engine::vec2(button.LocalToWorld(engine::vec3(button.Area().Center(), 0))));
    // A real press through the input instead of raising clicked, so a tooltip that swallowed the
    // pointer over the button would leave songs at 0.
    engine::Inputs().Press(engine::Key::PointerLeft);
    engine::Inputs().Release(engine::Key::PointerLeft);
    Run(0.1);
    EXPECT_EQ(songs, 1);
}

TEST_F(Home, TellsNewsAndAsksPlayersOnceWhatBringsThem) {
    // The manager was made without this template, and the thanks after the survey are shown with
    // it.
    views->flashDialogView = library.Load<FlashDialogView>("shell/flash_message");
    // Home looks for news and surveys when it becomes the top page again. A cover put on and taken
    // off makes that happen, and the second that follows gives a dialog time to open.
    const auto returnsHome = [this] {
        views->PushView(world.Root().AddChild("cover").Add<Cover>(), false).Forget();
        views->PopView(false).Forget();
        Run(1);
        return views->TopViewIdentifier();
    };
    // Sets the songs played in both modes together: plays(5) stores 4 for catch and 1 for slash.
    // The tooltip for the first song is turned off so that it can't come in between.
    const auto plays = [this](int count) {
        player.ScopedPlayerPreferenceModification([count](PlayerPreference& preference) {
            preference.tooltips.needTooltipStartQuickPlay = false;
            preference.appState.catchGameCount = count - 1;
            preference.appState.slashGameCount = 1;
        });
    };
    const Edition before = CurrentEdition();
    // Puts the last version whose news was read back to an old one, so the news counts as unread
    // again.
    const auto hasNews = [this] { player.PlayerPreference().appState.lastReadWhatsNewVersion = "1.0.0"; };
    const auto closesNews = [this] {
        views->PopModalView().Forget();
        Run(1);
        return views->TopViewIdentifier();
    };
    plays(5);
    hasNews();
    EXPECT_EQ(returnsHome(), ViewIdentifier::WhatsNewDialog);
    EXPECT_EQ(closesNews(), ViewIdentifier::MainLanding);  // only phones ask
    hasNews();
    // On a television unread news isn't shown at all, although the same state brought the dialog
    // just before.
    SetEdition(Edition::AndroidTv);
    EXPECT_EQ(returnsHome(), ViewIdentifier::MainLanding);
    SetEdition(Edition::Android);
    // One song short of five: the phone shows the news but asks nothing after it.
    plays(4);
    EXPECT_EQ(returnsHome(), ViewIdentifier::WhatsNewDialog);
    EXPECT_EQ(closesNews(), ViewIdentifier::MainLanding);
    plays(5);
    hasNews();
    EXPECT_EQ(returnsHome(), ViewIdentifier::WhatsNewDialog);
    // With the fifth song the survey follows as soon as the news is closed, without another return
    // to home.
    ASSERT_EQ(closesNews(), ViewIdentifier::TaSurveyDialog);
    auto& survey = static_cast<TaSurveyDialogView&>(views->TopView());
    // An answer is picked before the button that confirms it.
    survey.GetNode().GetInTree<SurveyOptionItemView>().at(0)->button->clicked.Raise();
    survey.confirmButton->button->clicked.Raise();
    // Short enough that the message of thanks is still in the tree when it is counted below.
    Run(0.6);
    EXPECT_EQ(views->TopViewIdentifier(), ViewIdentifier::MainLanding);
    const auto thanks = views->GetNode().GetInTree<FlashDialogView>();
    ASSERT_EQ(thanks.size(), 1u);
    // Coming home again brings neither the news nor the survey, as both have been dealt with.
    EXPECT_EQ(returnsHome(), ViewIdentifier::MainLanding);
    SetEdition(before);
}
