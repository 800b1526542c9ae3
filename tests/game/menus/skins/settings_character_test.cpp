#include "game/menus/skins/settings_character_view.h"

#include "engine/ui/scroll_area.h"
#include "engine/ui/text.h"
#include "tests/game/menus/songs/song_menu.h"

using namespace Durazi;
using Halix::KeyboardNavigation::NavigationKey;

TEST_F(SongMenu, ACharacterIsChosenByKeysAndKeptWhenConfirmed) {
    const auto open = [this](const char* name) -> SettingsCharacterView& {
        auto& page = Instantiate(*library.Load<SettingsCharacterView>(name), manager->GetNode());
        page.Initialize();
        manager->PushView(page).Forget();
        Run(1);
        return page;
    };
    const auto chosen = [](const SettingsCharacterView& page) {
        std::string names;
        for (auto* option : page.scrollRect->content->GetInTree<SettingsCharacterOptionButton>())
            if (option->titleContainer->IsActive()) names += option->titleText->text;
        return names;
    };
    player.SetAvatarType(AvatarType::Female2A);  // an outfit that the page doesn't offer
    auto& page = open("menus/settings/character");
    EXPECT_EQ(chosen(page), "");
    std::string way;
    for (const auto key : {NavigationKey::Right, NavigationKey::Left, NavigationKey::Right, NavigationKey::Down}) {
        page.KeyResponder()->HandleNavigation(key);
        Run(.3);
        way += chosen(page) + " ";
    }
    EXPECT_EQ(way, "Runner Runner Boxer Boxer ");
    for (int i = 0; i < 6; ++i) page.KeyResponder()->HandleNavigation(NavigationKey::Right);
    Run(.3);
    EXPECT_FLOAT_EQ(page.scrollRect->Position().x, 1);
    page.KeyResponder()->HandleBack();
    Run(1);
    EXPECT_EQ(player.avatarType.Get(), AvatarType::Female2A) << "going back keeps nothing";

    int confirmed = 0;
    auto& firstStep = open("menus/settings/first_character");
    firstStep.SelectionConfirmed.Add(firstStep, [&] { ++confirmed; });
    firstStep.KeyResponder()->HandleNavigation(NavigationKey::Right);
    firstStep.KeyResponder()->HandleEnter();
    Run(1);
    EXPECT_EQ(player.avatarType.Get(), AvatarType::Generic);
    EXPECT_EQ(confirmed, 1);
    EXPECT_EQ(&manager->TopView(), &firstStep);
}
