// A road of rewards: how far its line reaches, and what its blocks answer.
#include "engine/ui/button.h"
#include "game/content/config/game_configs_manager.h"
#include "game/menus/rewards/reward_particles.h"
#include "game/menus/roads/star_road_blocks.h"
#include "tests/game/menus/songs/song_menu.h"

using namespace Durazi;

namespace {

struct Road : SongMenu {
    engine::Property<int> stars;
    std::vector<StarRoadRewardBlock*> blocks;
    std::string redeemed;

    // Blocks 120 wide, lines of 80 in them, gaps of 16, and 20 on the left.
    RoadViewBase& Open(const std::vector<int>& targets) {
        auto& road = Instantiate(*library.Load<RoadViewBase>("samples/star_road/road"), manager->GetNode());
        auto& config = *road.GetNode().Get<RoadViewBaseConfig>();
        const auto& definitions = GameConfigsManager::Instance()->rewardConfig->rewardDefinitions;
        blocks.clear();
        for (int target : targets) {
            auto& block =
                *Instantiate(*road.blockTemplate, *config.blockContainer).GetNode().Get<StarRoadRewardBlock>();
            const RoadReward gems{RewardIdentifier::Gem, 10};
            block.SetUp(target, stars, road.GetNode().GetInTree<RewardUnlockedParticlesPool>(true).front(), {}, gems,
                        definitions, bonus.GetEnumerable(0), standard.GetEnumerable(int(blocks.size())));
            block.OnRedeem.Add(block, [this](int stars, bool isBonus) {
                redeemed += std::to_string(stars) + (isBonus ? " bonus " : " ");
            });
            blocks.push_back(&block);
        }
        road.InitializeFull(definitions, Account().rewardJourneyConfigsProperty.Get(), stars);
        loop.Run(.01);
        return road;
    }
    BitVector bonus, standard;
};

}  // namespace

TEST_F(Road, TheLineWaitsBetweenBlocks) {
    const std::vector<int> tens{10, 20, 30};
    struct Case {
        std::vector<int> targets;
        int progress;
        float tip;
    };
    for (auto& [targets, progress, tip] : std::initializer_list<Case>{{{}, 5, 0},
                                                                      {tens, 0, 0},
                                                                      {tens, 5, 20},
                                                                      {tens, 10, 120},
                                                                      {tens, 19, 176},
                                                                      {tens, 20, 256},
                                                                      {tens, 35, 392},
                                                                      {{5, 6, 9}, 5, 120},
                                                                      {{5, 15, 30}, 9, 144.9f}})
        EXPECT_NEAR(Open(targets).TipPositionOfProgress(progress), tip, .05f) << progress;
}

TEST_F(Road, BlocksAreClaimedOnce) {
    stars.Set(9);
    Open({5, 15, 30});
    const auto press = [&](int block) {
        Heard();
        blocks[size_t(block)]->standardBlock->button->clicked.Raise();
        return Heard();
    };
    EXPECT_TRUE(blocks[0]->HasAnyBlockUnlocked());
    EXPECT_FALSE(blocks[1]->HasAnyBlockUnlocked());
    EXPECT_EQ(press(1), "generalLocked ");
    press(0);
    EXPECT_EQ(redeemed, "5 ");
    standard.Add(0);
    stars.Set(15);
    loop.Run(.01);
    EXPECT_EQ(blocks[0]->standardBlock->BlockState(), StandardRewardBlock::State::Redeemed);
    EXPECT_TRUE(blocks[1]->HasAnyBlockUnlocked());
}
