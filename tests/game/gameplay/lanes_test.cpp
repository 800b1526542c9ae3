#include "game/content/beatmap/lanes.h"

#include <gtest/gtest.h>

#include <glm/common.hpp>

#include "engine/program/content.h"
#include "game/gameplay/note_spawner.h"

using namespace engine;
using namespace Durazi;

TEST(Lanes, ShowTheirNotesForAsLongAsThoseCountOrHit) {
    LogCapture log;
    Library library{AssetFolder()};
    for (auto& file : std::filesystem::directory_iterator(AssetFolder() / "notes/lanes")) {
        const auto* note = library.Load<Node>("notes/lanes/" + file.path().stem().string())->Get<LaneNote>();
        if (!note) continue;  // a long one
        EXPECT_FALSE(note->hideOnPassBar) << file.path();
        EXPECT_GE(note->deadDelayAfterPassingBar, note->hitTimeWindow) << file.path();
    }
}

// The numbers in the scenes mean what the table says.
TEST(Lanes, HaveTheirSpawners) {
    LogCapture log;
    Library library{AssetFolder()};
    for (auto [mode, scene] : {std::pair(GameModeType::Slash, "gameplay/slash_engine"),
                               std::pair(GameModeType::Catch, "gameplay/catch_engine")}) {
        std::set<int> spawned;
        for (auto* spawner : library.Load<Node>(scene)->GetInTree<TargetGenerationCore>(true)) {
            const std::string what = Format("{0} of {1}", spawner->laneIndex, scene);
            ASSERT_TRUE(LanesOf(mode).contains(spawner->laneIndex)) << what;
            const Lane& lane = LaneOf(mode, spawner->laneIndex);
            spawned.insert(spawner->laneIndex);
            if (mode == GameModeType::Slash) {
                EXPECT_EQ(glm::sign(spawner->GetNode().position.x), float(lane.side) - 1) << what;
            }
            if (spawner->noteTemplate) continue;
            std::string kind(EnumName(lane.type));  // such as SlashRingLeft for Ring, CatchWheel1 for Wheel
            if (kind.ends_with("Catch")) kind.resize(kind.size() - 5);
            const std::string_view note = EnumName(spawner->noteTemplateType);
            EXPECT_TRUE(note.find(kind) != note.npos) << what << ": " << note;
            if (lane.type == NoteItemType::Wheel) {  // which is judged by the hand that is the upper one
                EXPECT_EQ(note, lane.hand == LaneSide::Left ? "CatchWheel1" : "CatchWheel2") << what;
            }
            if (mode == GameModeType::Slash && lane.hand != LaneSide::Middle) {
                EXPECT_TRUE(note.find(EnumName(lane.hand)) != note.npos) << what << ": " << note;
            }
        }
        for (auto& [index, lane] : LanesOf(mode)) {
            const bool hasToMove = lane.type == NoteItemType::Ring && lane.side == LaneSide::Middle;
            EXPECT_EQ(spawned.contains(index), !hasToMove) << index << " of " << scene;
        }
    }
}
