#include "game/ui/widgets/game_buttons.h"

#include "engine/ui/button.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "game/content/config/game_configs_manager.h"
#include "tests/game/ui/designed_page.h"

using namespace engine;
using namespace Durazi;

class GameButtonsTest : public DesignedPage {
protected:
    static std::string ModeButton(const char* mode) {
        return Format(R"(
            node {0} {
                Button {}
                GameModeButton {
                    gameModeType: {0}  background: {0}/ground  gameModeIcon: {0}/icon  gameModeLabel: {0}/label
                    normalBackgroundColor: #000000  selectedBackgroundColor: #00FF00  highlightedBackgroundColor: #FFFFFF
                }
                node ground { Image {} }  node icon { Image {} }  node label { Text {} }
            })",
                      mode);
    }
    void OpenModes(const char* buttons) {
        for (auto [info, type, name] : {std::tuple(&configs.catchModeInfo, GameModeType::Catch, "Catch!"),
                                        {&configs.slashModeInfo, GameModeType::Slash, "Slash!"}}) {
            auto mode = std::make_shared<GameModeInfo>();
            mode->type = type;
            mode->gameModeName = name;
            *info = mode;
        }
        Open("SimpleKeyboardNavigationManager {}  GroupKeyResponder { axis: Vertical  fetchChildResponders: true }" +
             Buttons({"above"}) + "node modes { GameModeSelector { modeButtons: [" + buttons + "] }" +
             ModeButton("Catch") + ModeButton("Slash") + "}" + Buttons({"below"}));
        Find<GameModeSelector>("modes").Initialize(selected);
        Run(.3);
    }
    vec4 Ground(const char* mode) { return Find(mode).Child("ground")->Get<Image>()->Multiplier(); }

    GameConfigsManager& configs = world.Root().Add<GameConfigsManager>();
    SelectedGameMode selected{GameModeType::Slash};
    const vec4 normal{0, 0, 0, 1}, chosen{0, 1, 0, 1}, highlighted{1};
};

TEST_F(GameButtonsTest, ChooseTheModeWithEnterOnly) {
    AddSounds();
    OpenModes("{ mode: Catch  button: Catch } { mode: Slash  button: Slash }");
    EXPECT_EQ(Find("Catch").Child("label")->Get<Text>()->text, "Catch!");
    EXPECT_EQ(Ground("Slash"), chosen);
    EXPECT_EQ(Walk({Key::Down, Key::Right, Key::Left, Key::Left}), "Slash Slash Catch Catch");
    EXPECT_EQ(selected.Get(), GameModeType::Slash);
    Press(Key::Enter);
    EXPECT_EQ(selected.Get(), GameModeType::Catch);
    EXPECT_EQ(Heard(), "switch ");
    Run(.25);
    EXPECT_EQ(Ground("Catch"), highlighted);
    EXPECT_EQ(Ground("Slash"), normal);
    Find<KeyResponder>("page").SetEnableHighlighting(false);
    frames.timeScale = 0;
    Run(1);
    EXPECT_EQ(Ground("Catch"), highlighted) << "it fades in the game's time";
    frames.timeScale = 1;
    Run(.25);
    EXPECT_EQ(Ground("Catch"), chosen);
    EXPECT_EQ(Walk({Key::Right, Key::Up, Key::Down}), "Slash above Catch") << "from above it enters at the chosen one";

    Find("modes").Get<GameModeSelector>()->SetEnabled(false);
    Find<Button>("Slash").clicked.Raise();
    EXPECT_EQ(selected.Get(), GameModeType::Catch);
}

TEST_F(GameButtonsTest, WithoutTheChosenModeTheFirstButtonHasTheFocus) {
    OpenModes("{ mode: Catch  button: Catch }");
    EXPECT_EQ(Walk({Key::Down, Key::Right, Key::Down}), "Catch Catch below");
    OpenModes("");
    Press(Key::Down);
    Press(Key::Enter);
    EXPECT_EQ(Walk({Key::Down}), "below");
}

TEST_F(GameButtonsTest, ConfirmsOnlyWhatThePageAllows) {
    Open(R"(Button {}  Image {}
            ConfirmButton { backgroundImage: root  enabledBackgroundColor: #FFFFFF  disabledBackgroundColor: #000000 })");
    auto& confirm = Find<ConfirmButton>("page");
    auto isBright = [&] { return Find<Image>("page").color.r > 0; };
    EXPECT_TRUE(isBright());
    confirm.Activate(nullptr, false);
    EXPECT_FALSE(isBright());
    confirm.SetEnableHighlighting(false);
    EXPECT_TRUE(isBright());
    confirm.SetEnableHighlighting(true);
    confirm.GainFocus({});
    EXPECT_TRUE(isBright());
    confirm.SetEnabled(false);
    EXPECT_FALSE(isBright());
    EXPECT_FALSE(Find<Button>("page").interactable);
}

TEST_F(GameButtonsTest, FireWhileTheyAreHeld) {
    Node& page = Open(R"(Canvas {}
        node more { size: [100 100]  Image {}  Button {}  RepeatableButton { repeatDelay: 0.5  repeatInterval: 0.1 } })");
    auto& more = Find<RepeatableButton>("more");
    int count = 0;
    more.onTrigger.Add(world, [&] { ++count; });
    Run(.1);
    Inputs().MovePointer(vec2(page.WorldPosition()));
    Inputs().Press(Key::PointerLeft);
    Run(1.05);
    EXPECT_EQ(count, 7);
    Inputs().Release(Key::PointerLeft);
    Run(1);
    EXPECT_EQ(count, 7);

    Inputs().Press(Key::PointerLeft);
    Run(.1);
    more.GetNode().SetActive(false);
    more.GetNode().SetActive(true);
    Run(1);
    EXPECT_EQ(count, 8) << "nobody holds what was away";
    Inputs().Release(Key::PointerLeft);
    Run(.1);
    more.repeatable = false;
    count = 0;
    Press(Key::PointerLeft);
    more.HandleEnter();
    EXPECT_EQ(count, 2);
}
