// The developer's panel: on a record made for the case, and on the designed page of the settings.
#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/ui/button.h"
#include "engine/ui/canvas.h"
#include "engine/ui/text_field.h"
#include "game/devtools/diagnostics/runtime_status_bar.h"
#include "game/devtools/switches/debug_settings_view.h"
#include "game/devtools/switches/gameplay_panels.h"
#include "game/devtools/switches/switches_page.h"
#include "game/hosted/hosted_services.h"
#include "game/playerdata/player_data_manager.h"
#include "game/tracking/global_options.h"
#include "game/ui/widgets/dropdown.h"
#include "game/ui/widgets/face.h"
#include "game/ui/widgets/small_widgets.h"
#include "tests/game/hosted/hosted_account.h"
#include "tests/game/shell/view_stack.h"
#include "tests/game/ui/designed_page.h"

using namespace Durazi;
using namespace Halix::Dev;
using Lumora::GlobalOptions;

namespace {

// No value is 0, so a Speed made with empty braces has no name. The numbers also differ from the
// places in a list, 0 and 1, so a mix-up would show.
enum class Speed { Slow = 1, Fast = 4 };

// A record with a field for each kind of row. Its numbers are chosen to be awkward: 0.1 as a float
// and 1e-7 have to come through text and back unchanged.
struct Machine {
    std::vector<int> parts;  // no row shows a list
    bool isOn = false;
    int gear = 2, wheels = 3;
    int64_t builtAt = 0;
    float heat = .1f;
    double weight = 1e-7;
    std::string owner = "Mia", colour = "red";
    Speed speed{};
    // It is not among the fields and gets no row; the methods leave their results here for the
    // tests.
    std::string done;
    void Fields(engine::FieldList& f) {
        FIELDS(f, parts, isOn, gear, wheels, builtAt, heat, weight, owner, colour, speed);
    }
};

// The labels come in the order of the tree, so this also tells how the rows are sorted.
std::vector<std::string> Labels(const DebugSettingsPanel& panel) {
    std::vector<std::string> labels;
    for (auto* row : panel.contentRoot->GetInTree<DebugSettingsRow>()) labels.push_back(row->Label());
    return labels;
}
// A row must have both the type and the label. It throws when there is none, so that a test stops
// with the name of what it missed instead of following a null pointer.
template <class Row>
Row& RowOf(const DebugSettingsPanel& panel, std::string_view label) {
    for (auto* row : panel.contentRoot->GetInTree<Row>())
        if (row->Label() == label) return *row;
    throw std::runtime_error("there is no row " + std::string(label));
}
// Changes the text of a row only. The record keeps its value until the panel saves.
void Write(const DebugSettingsPanel& panel, std::string_view label, const char* text) {
    RowOf<DebugSettingsInputFieldBackedPropertyRow>(panel, label).inputField->text = text;
}

// A task that has already ended, for panels that need not wait for anything to close.
engine::Task<> Done() {
    engine::TaskSource<> done;
    done.Set();
    return done.GetTask();
}

struct Panel : ViewStack {
    // A panel alone on a canvas, to be filled by the test with a record of its own.
    DebugSettingsPanel& Open() {
        engine::Node& canvas = world.Root().AddChild("canvas");
        canvas.Add<engine::Canvas>();
        auto& panel = Instantiate(*library.Load<DebugSettingsPanel>("devtools/switches/panel"), canvas);
        loop.Run(.05);
        return panel;
    }
    // The page as the view manager opens it. If another view is on top after a second, the cast
    // throws.
    DebugSettingsView& OpenPage() {
        manager->PushViewTemplate(library.Load<DebugSettingsView>("devtools/switches/page")).Forget();
        Run(1);
        return dynamic_cast<DebugSettingsView&>(manager->TopView());
    }
    engine::LogCapture log;
};

}  // namespace

// A specialisation has to be declared before anything uses the template for this type, so it
// stands ahead of the tests that hand a Machine to a panel.
template <>
const MemberTable& Halix::Dev::MembersOf<Machine>() {
    // Built at the first call and kept, since callers get a reference to it.
    static const MemberTable table =
        MemberTable::Of<Machine>()
            .Property(
                "Plate", [](const Machine&) { return std::string("C 12"); }, CopyableTextAreaAttribute{2})
            .Field("gear", IntChoicesAttribute{{"None", "First", "Second"}}, DebugOrder{1})
            .Field("wheels", VisibilityLevelAttribute{-1})
            .Field("builtAt", DateTimeTicksAttribute{})
            .Field("colour", StringChoicesAttribute{{{"Warm", "red"}, {"Cold", "blue"}}})
            .Method("Drive",
                    [](Machine& machine, int distance, bool back, std::string where) {
                        machine.done = engine::Format("{0} {1} {2} {3}", distance, back, where, machine.owner);
                    })
            .Method(
                "Stop", [](Machine& machine) { machine.done = machine.owner; }, DebugOrder{0},
                SaveBeforeInvokingAttribute{}, AskFirstAttribute{});
    return table;
}

// Words begin at capitals and where letters and digits meet; a single capital such as the V is a
// word by itself.
TEST(DebugSettingsPanel, NamesReadLikeWords) {
    for (auto [name, label] : {std::pair("showPerformanceData", "Show Performance Data"),
                               {"use234For2P", "Use 234 For 2 P"},
                               {"autoFlipVInCameraInput", "Auto Flip V In Camera Input"},
                               {"ClearAprilFool2023Song", "Clear April Fool 2023 Song"}})
        EXPECT_EQ(GetUserFriendlyName(name), label);
}

// Saves three times: untouched, with good and bad input, and with a date that does not exist.
TEST_F(Panel, WritesEveryRowBackWhenItSaves) {
    engine::ManualClock clock;
    // A date that cannot be read becomes the present time, so the clock gets a value that is easy
    // to recognise.
    clock.utcTicks = 77;
    Machine machine;
    int saves = 0;
    auto& panel = Open();
    panel.Initialize(machine, [&] { ++saves; }, Done, 0);
    // Stop and Gear come first by their order of 0 and 1. Parts is a list, and wheels has a level
    // of -1 while the panel is opened with 0, so neither has a row.
    EXPECT_EQ(Labels(panel), (std::vector<std::string>{"Stop", "Gear", "Plate", "Is On", "Built At", "Heat", "Weight",
                                                       "Owner", "Colour", "Speed", "Drive"}));
    const Machine before = machine;
    // Nothing was changed, but saving still writes every row back, so this shows what the way
    // through the widgets does to a value.
    panel.Save();
    EXPECT_EQ(machine.heat, before.heat);
    EXPECT_EQ(machine.weight, before.weight);
    EXPECT_EQ(machine.builtAt, 0);
    EXPECT_EQ(machine.gear, 2);
    EXPECT_EQ(machine.colour, "red");
    EXPECT_EQ(machine.speed, Speed::Slow);  // it had no value with a name

    RowOf<DebugSettingsBoolPropertyRow>(panel, "Is On").valueToggle->SetValue(true);
    // The first choice, None, stands for 0. For the speed below, choice 1 is Fast, whose value is
    // 4.
    RowOf<DebugSettingsIntPropertyRow>(panel, "Gear").dropdown->SetValue(0);
    RowOf<DebugSettingsEnumPropertyRow>(panel, "Speed").dropdown->SetValue(1);
    Write(panel, "Built At", "2023/04/01 18:30:00");
    // Spaces around a number do no harm. The comma in the next line makes its text no number, and
    // the weight becomes 0.
    Write(panel, "Heat", " 2.5 ");
    Write(panel, "Weight", "2,5");
    panel.Save();
    EXPECT_TRUE(machine.isOn);
    EXPECT_EQ(machine.gear, 0);
    EXPECT_EQ(machine.speed, Speed::Fast);
    EXPECT_EQ(UDateTime{machine.builtAt}.dateTime(), "2023-04-01 18:30:00");
    EXPECT_EQ(machine.heat, 2.5f);
    EXPECT_EQ(machine.weight, 0);
    // February has no 30th day, so the time of the clock, 77, is taken.
    Write(panel, "Built At", "2023/02/30 18:30:00");
    panel.Save();
    EXPECT_EQ(machine.builtAt, 77);
    EXPECT_EQ(saves, 3);
}

// An operation waits until the panel has closed. One of the two saves and asks first, the other
// does neither.
TEST_F(Panel, RunsAnOperationWhenItIsGone) {
    for (const char* name : {"Stop", "Drive"}) {
        Machine machine;
        // The test decides when the panel counts as closed, by setting this.
        engine::TaskSource<> closed;
        auto& panel = Open();
        panel.Initialize(machine, [] {}, [&] { return closed.GetTask(); }, 0);
        // Typed but not saved. Stop saves before it runs and so finds Tom; Drive finds Mia, who is
        // still in the record.
        Write(panel, "Owner", "Tom");
        auto& row = RowOf<DebugSettingsMethodRow>(panel, name);
        // The three inputs are there for Stop as well, which takes no arguments and ignores them.
        row.first->inputField->text = "12";
        row.second->toggle->SetValue(true);
        row.third->inputField->text = "home";
        row.button->clicked.Raise();
        // After the first click Stop has only changed its label to a question, and the next click
        // answers it. Drive needs no second click.
        const bool asks = row.button->GetNode().Get<Durazi::Face>()->textLabel->text == "Sure?";
        EXPECT_EQ(asks, name == std::string("Stop"));
        for (int i = 0; i < 2; ++i) row.button->clicked.Raise();  // a nervous finger
        // The rows are gone before the operation runs, so it must have taken along the arguments
        // typed into them.
        panel.GetNode().Destroy();
        loop.Run(.05);
        EXPECT_EQ(machine.done, "");
        closed.Set();
        loop.Run(.05);
        EXPECT_EQ(machine.done, name == std::string("Stop") ? "Tom" : "12 True home Mia");
    }
}

TEST_F(Panel, PageHasAllSwitchesAndFindsThem) {
    auto& page = OpenPage();
    auto& panel = *page.debugSettingsPanel;
    const auto labels = Labels(panel);
    // An exact number: whoever adds or removes a switch has to change it here.
    EXPECT_EQ(labels.size(), 94u);
    const std::vector<std::string> first(labels.begin(), labels.begin() + 5);
    EXPECT_EQ(first, (std::vector<std::string>{"Factory Reset", "Refresh Backend Data", "Reload Main Scene",
                                               "Server User Id", "Steam Id"}));
    // A frame passes before typing, so that the input is open and takes the letters. Capitals make
    // no difference, as DSP finds Dsp.
    panel.ToggleFilterInput();
    loop.Run(.02);
    engine::Inputs().Type("DSP");
    Run(.1);
    EXPECT_EQ(Labels(panel),
              (std::vector<std::string>{"Current Dsp Buffer Size", "Dsp Buffer Size", "Apply Dsp Buffer Size"}));
}

TEST_F(DesignedPage, EscapeLeavesFirstTheTextAndThenThePage) {
    auto& options = GlobalOptions::Shared();
    // The options are shared by the whole program. The old value is kept and put back in the last
    // line.
    const bool before = std::exchange(options.enableInternalFeatures, true);
    engine::Library& library = libraries.emplace_back(engine::AssetFolder());
    engine::AddContent(library);
    world.Load(library.Load<engine::Node>("samples/settings")).Forget();
    Run(2);
    const auto& manager = *world.Root().GetInTree<ViewManager>().at(0);
    // Opens the page by its button and returns the panel that is there now. Leaving the page ends
    // that panel, so the test calls this again instead of keeping the first one.
    const auto open = [&]() -> DebugSettingsPanel& {
        Find<engine::Button>("Developer").clicked.Raise();
        Run(2);
        return *dynamic_cast<DebugSettingsView&>(manager.TopView()).debugSettingsPanel;
    };
    auto& switches = PlayerDataManager::Instance()->debugSettings;

    auto* row = &RowOf<DebugSettingsStringPropertyRow>(open(), "Account Recovery Code");
    row->inputField->GetNode().Get<engine::Button>()->clicked.Raise();
    // The field takes the focus in this frame; without it the Backspace would come too early.
    frames.Run(.02);
    Press(engine::Key::Backspace);
    EXPECT_EQ(row->inputField->text, "N");
    // While the field is being edited, Escape only ends that and brings back the text from before.
    // The page stays.
    Press(engine::Key::Escape);
    Run(2);
    EXPECT_EQ(manager.TopViewIdentifier(), ViewIdentifier::DebugSettings);
    EXPECT_EQ(row->inputField->text, "NA");

    // The text is set without editing the field, so this Escape leaves the page, and what was not
    // saved is lost.
    row->inputField->text = "lost";
    Press(engine::Key::Escape);
    Run(2);
    EXPECT_EQ(manager.TopViewIdentifier(), ViewIdentifier::SettingsRoot);
    EXPECT_EQ(switches.accountRecoveryCode, "NA");

    auto& panel = open();
    RowOf<DebugSettingsStringPropertyRow>(panel, "Account Recovery Code").inputField->text = "kept";
    // Saving writes the rows into the player's data and also closes the page.
    panel.saveButton->clicked.Raise();
    Run(2);
    EXPECT_EQ(manager.TopViewIdentifier(), ViewIdentifier::SettingsRoot);
    EXPECT_EQ(switches.accountRecoveryCode, "kept");
    SingletonSpawner::KillAllSingletons();
    options.enableInternalFeatures = before;
}

// The same switches, shown in the drawer of the status bar: once saved, and once left open while
// the data behind them goes away.
TEST_F(Panel, OpensInTheDrawerOverEveryGame) {
    GlobalOptions::Shared().enableInternalFeatures = true;
    auto& bar = Instantiate(*library.Load<RuntimeStatus::RuntimeStatusBar>("devtools/status_bar"), world.Root());
    Run(.1);
    bar.SetRunning(true);
    bar.SetDetailsEnabled(true);
    Run(.1);
    auto& drawer = *bar.GetNode().GetInTree<Lumora::UI::NavigationDrawerController>().at(0);
    const engine::Ref<SwitchesPage> page = dynamic_cast<SwitchesPage&>(*drawer.GetSubPages().at(0));
    // Looked up anew each time, because the panel exists only while its page is in use; null means
    // that there is none.
    const auto panel = [&] {
        const auto panels = page->GetNode().GetInTree<DebugSettingsPanel>();
        return panels.empty() ? nullptr : panels[0];
    };
    drawer.Show(page);
    Run(.1);
    Write(*panel(), "Account Recovery Code", "kept");
    panel()->saveButton->clicked.Raise();
    Run(.1);
    // Saving has taken the panel away, though the page is still there for the next time.
    EXPECT_FALSE(panel());
    EXPECT_EQ(PlayerDataManager::Instance()->debugSettings.accountRecoveryCode, "kept");

    // Shown again, so that a panel is open when the player's data ends. It has to go too, since
    // its rows would write to data that no longer exists.
    drawer.Show(page);
    SingletonSpawner::KillAllSingletons();  // with the data that its rows would write to
    services.Destroy();
    Run(.1);
    EXPECT_FALSE(panel());
    GlobalOptions::Shared().ResetToDefaults();
}

// What counts at a start can be chosen on the page; the next run has forgotten it.
TEST_F(HostedAccount, SwitchesBelongToTheRun) {
    // The first start follows the handed-over switch and uses the local backend. Nothing is handed
    // over before the second, which uses the other one again.
    Connect();
    Player().debugSettings.usePlayFabBackend = false;
    HandOverSwitches();
    StartGame();
    EXPECT_EQ(&Player().BackendController(), Player().localBackendController.get());
    StartGame();
    EXPECT_EQ(&Player().BackendController(), Player().playFabBackendController.get());
}

TEST(GameplayDebugPanels, TellTheSongsTimeAndKeepBadges) {
    // Minutes, seconds and thousandths. 75.25 is 1 minute, 15 seconds and 250 thousandths. Minutes
    // start again after an hour, so 3600 shows zeros, and before the song starts the parts carry
    // their own signs: -1.5 is -1 and -500.
    for (auto [seconds, text] : {std::pair(75.25, "01:15:250"), {3600., "00:00:000"}, {-1.5, "00:-01:-500"}})
        EXPECT_EQ(GameplayDebugInfoPanel::TimeText(seconds), text);

    DebugResultDataAsset result;
    result.gameStats.badges.Add(SongBadge::FullCombo);
    result.BeforeStoring();
    // The badges are emptied between storing and loading, so what comes back can only be what
    // BeforeStoring has put aside.
    result.gameStats.badges = {};
    result.Loaded();
    EXPECT_EQ(result.gameStats.badges.GetValues(), std::vector{int(SongBadge::FullCombo)});
}
