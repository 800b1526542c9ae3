#include "game/ui/widgets/small_widgets.h"

#include "engine/sound/sound_source.h"
#include "engine/ui/button.h"
#include "engine/ui/image.h"
#include "game/core/edition.h"
#include "tests/engine/ui/page.h"
#include "tests/game/ui/designed_page.h"

using namespace engine;
using namespace Durazi;

struct SmallWidgetsTest : PageTest {};

TEST_F(SmallWidgetsTest, ACheckBoxTellsOnlyWhatPlayersDo) {
    Node form("box");
    auto& made = form.Add<CheckBoxButton>();
    made.button = form.Add<Button>();
    made.fillImage = form.AddChild("fill");
    made.emptyImage = form.AddChild("empty");
    auto& box = *Instantiate(form, canvas).Get<CheckBoxButton>();
    box.button->clicked.Raise();  // nobody listens
    std::string heard;
    box.ValueChangedByUser.Add(world, [&](bool value) { heard += value ? "on " : "off "; });
    box.SetValue(false);
    EXPECT_FALSE(box.fillImage->IsActive());
    EXPECT_TRUE(box.emptyImage->IsActive());
    box.button->clicked.Raise();
    EXPECT_TRUE(box.fillImage->IsActive());
    EXPECT_EQ(heard, "on ");
}

TEST_F(SmallWidgetsTest, TogglesStandForValues) {
    ToggleGroupConfig<int> config;
    config.toggleGroup = canvas.Add<ToggleGroup>();
    for (int value : {10, 20, 30}) {
        Node form("toggle");
        form.Add<Button>();
        form.Add<Toggle>().selected = form.AddChild("selected");
        config.toggles.push_back({Instantiate(form, canvas).Get<Toggle>(), value});
    }
    EXPECT_EQ(config.ActiveValue(), 0);
    config.SetActiveValue(20);
    EXPECT_EQ(config.ActiveValue(), 20);
    config.toggles[2].control->GetNode().Get<Button>()->clicked.Raise();
    EXPECT_EQ(config.ActiveValue(), 30);
    config.DeactivateToggle(10);
    EXPECT_FALSE(config.toggles[0].control->GetNode().IsActive());
    config.SetActiveValue(99);
    EXPECT_EQ(config.ActiveValue(), 0);
}

TEST_F(SmallWidgetsTest, ALongTextSwings) {
    Node form("marquee");
    form.size = {100, 20};
    form.Add<TextMarquee>().innerText = form.AddChild("text").Add<Text>();
    auto& text = *Instantiate(form, canvas).Get<TextMarquee>()->innerText;
    const Node& node = text.GetNode();
    text.text = "short";
    Draw();
    EXPECT_EQ(node.Area().Size().x, 100) << "one that fits has the whole room";
    text.text = "a text that is quite a bit too long for it";
    node.Parent()->size.x = text.PreferredWidth() - 50;
    Draw();
    double now = 0;
    for (auto& [time, place] : {std::pair(.9, 0.), {2.25, -25.}, {4., -50.}, {5.75, -25.}, {7., 0.}, {9.25, -25.}}) {
        RunFor(time - now);
        now = time;
        Draw();
        EXPECT_NEAR(node.position.x, place, .3) << time;
    }
    text.text = "another text that is quite a bit too long for it";
    Draw();
    EXPECT_EQ(node.position.x, 0) << "a new text begins at rest";
}

TEST_F(SmallWidgetsTest, AButtonFillsUpBeforeItCanBePressed) {
    auto& bar = canvas.Add<ProceduralImageProgressBarButton>();
    bar.barCore = canvas.AddChild("bar").Add<Image>();
    bar.button = canvas.AddChild("button").Add<Button>();
    bar.foregroundCanvasGroups = {canvas.AddChild("text").Add<CanvasGroup>()};
    int clicks = 0;
    bar.GetButton().clicked.Add(world, [&] { ++clicks; });
    bar.SetProgress(.5f);
    EXPECT_EQ(bar.barCore->fillAmount, .5f);
    bar.HandleEnter();
    bar.SetIsActivated(false);
    bar.HandleEnter();
    EXPECT_EQ(clicks, 1);
    EXPECT_EQ(bar.barCore->fillAmount, 0);
    EXPECT_EQ(bar.foregroundCanvasGroups[0]->alpha, .2f);
}

TEST_F(DesignedPage, SomePlatformsLackAGraphic) {
    for (const auto& [edition, isShown] : {std::pair(Edition::Marvane, false), {Edition::Desktop, true}}) {
        SetEdition(edition);
        Open(
            "node logo { Shape {}  GraphicDisabler { disableOnPlatforms: { Marvane: true } }"
            " node inner { Shape {} }  node hidden { active: false  Shape {} } }");
        EXPECT_EQ(Find<Shape>("logo").IsEnabled(), isShown);
        EXPECT_EQ(Find<Shape>("inner").IsEnabled(), isShown);
        EXPECT_TRUE(Find<Shape>("hidden").IsEnabled());
    }
}

TEST_F(DesignedPage, SequencesFillImagesAndEndAtOnceWhenAsked) {
    Open(
        "FeedbackSequence { steps: [{ CustomFeedbackImageFill { targetImage: image  remapOne: 0.8  duration: 1 } }"
        " { CustomFeedbackImageFill {} }] }  node image { Image {} }");  // without an image it does nothing
    auto& sequence = Find<FeedbackSequence>("page");
    const auto& image = Find<Image>("image");
    const Task<> played = FeedbackSetExtension::PlayAsTask(sequence, true);
    Run(.3);
    EXPECT_NEAR(image.fillAmount, .8, .01);
    Run(.71);
    EXPECT_EQ(image.fillAmount, 0);
    EXPECT_TRUE(played.IsDone());
    EXPECT_TRUE(FeedbackSetExtension::PlayAsTask(sequence, false).IsDone());
}

TEST_F(SmallWidgetsTest, VolumesAndLayersFollow) {
    auto& source = canvas.Add<SoundSource>();
    Property<float> volume(.5f);
    TaskSource<> end;
    AudioSourceExtensions::BindVolume(source, volume, end.GetTask());
    EXPECT_EQ(source.volume, .5f);
    volume.Set(.7f);
    EXPECT_EQ(source.volume, .7f);
    end.Set();
    volume.Set(.9f);
    EXPECT_EQ(source.volume, .7f);

    Node& deep = AddBox(AddBox(canvas, {0, 0}), {0, 0});
    SceneObjectHelperExtension::SetLayerToAllChildren(canvas, 3);
    EXPECT_EQ(deep.layer, 3);

    Mesh mesh;
    engine::AddBox(mesh, vec3(0), vec3(1), {});
    GraphicNormalModifier turn;
    turn.rotation = RotationFromEuler({0, 0, 90});
    const vec3 before(mesh.vertices[0].uv1);
    turn.ModifyMesh(mesh);
    EXPECT_LT(glm::distance(vec3(mesh.vertices[0].uv1), vec3(-before.y, before.x, before.z)), 1e-5f);
}
