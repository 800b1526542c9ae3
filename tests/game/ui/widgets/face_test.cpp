#include "game/ui/widgets/face.h"

#include <gtest/gtest.h>

#include "engine/program/content.h"
#include "engine/ui/button.h"
#include "engine/ui/image.h"
#include "game/core/localization.h"

using namespace engine;
using namespace Durazi;

TEST(Face, SaysWhatItIsToldAndAnswersAPress) {
    FrameLoop loop;
    Library library(AssetFolder());
    AddContent(library);
    World world(loop);
    Node& canvas = world.Root().AddChild("canvas");
    canvas.Add<Canvas>();
    Node& control = Instantiate(*library.Load<Node>("ui/button"), canvas);
    auto& face = *control.Get<Face>();
    auto& button = *control.Get<Button>();

    face.text.SetKey("menu_leaderboard");
    LayOut(canvas);
    EXPECT_EQ(face.textLabel->text, "Leaderboard");
    EXPECT_FALSE(face.captionLabel->GetNode().IsActive());
    EXPECT_FALSE(face.iconImage->GetNode().IsActive());
    const float middle = face.textLabel->GetNode().WorldPosition().x;
    EXPECT_NEAR(middle, control.WorldPosition().x, .5) << "what isn't given leaves no gap";
    Localization::Instance().selectedLocale.Set("de");
    EXPECT_EQ(face.textLabel->text, "Bestenliste");
    face.textLabel->text = "Ada";  // from code
    face.icon = library.Load<Texture>("icons/player");
    LayOut(canvas);
    EXPECT_EQ(face.textLabel->text, "Ada");
    EXPECT_GT(face.textLabel->GetNode().WorldPosition().x, control.WorldPosition().x);

    button.clicked.Raise();
    std::vector<float> sizes;
    for (int i = 0; i < 4; ++i) {
        loop.Run(.08);
        LayOut(canvas);
        sizes.push_back(control.scale.x);
    }
    EXPECT_NEAR(sizes[0], .96, 1e-3);
    EXPECT_GT(sizes[1], .97);
    EXPECT_EQ(sizes[3], 1);

    button.interactable = false;
    LayOut(canvas);
    loop.Run(.1);
    EXPECT_NEAR(face.textLabel->Multiplier().a, .45, .01);
}
