#include <gtest/gtest.h>

#include "engine/base/log.h"
#include "game/content/beatmap/beatmap_preparer.h"
#include "game/content/beatmap/chart_text.h"
#include "game/content/beatmap/parsed_beatmap.h"
#include "game/content/beatmap/visual_beatmap.h"
#include "game/content/config/music_info.h"

using namespace Durazi;

namespace {

std::string Chart(std::initializer_list<const char*> notes, const char* size = "CircleSize:18") {
    std::string text = std::string("osu file format v14\r\n\r\n[Difficulty]\r\n") + size + "\r\n\r\n[HitObjects]\r\n";
    for (auto* note : notes) text += std::string(note) + "\r\n";
    return text;
}

engine::Asset<BeatmapInfo> InfoOf(GameModeType mode, const std::string& text) {
    auto info = std::make_shared<BeatmapInfo>();
    info->gameModeType = mode;
    info->baseBeatmap = std::make_shared<ParsedBeatmap>(ParsedBeatmap::Parser(mode).Parse(text));
    return info;
}

PreparedBeatmap Prepare(GameModeType mode, const std::string& text, BeatmapModType modType = BeatmapModType::None) {
    BeatmapPreparer preparer;
    preparer.SetConfig({mode, modType});
    return preparer.LoadBeatmap(*InfoOf(mode, text));
}

template <class T>
std::vector<T> Each(const PreparedBeatmap& beatmap, T NoteItem::* member) {
    std::vector<T> values;
    for (auto& note : beatmap.noteList) values.push_back((*note).*member);
    return values;
}

}  // namespace

TEST(Beatmap, LaneModeChartBecomesItsNotes) {
    engine::LogCapture log;
    auto beatmap = Prepare(
        GameModeType::Slash,
        Chart({"42,192,1000,1,0", "184,192,1000,1,2", "327,192,1200,1,0", "327,192,1600,1,0", "355,192,1800,1,0",
               "71,192,2000,1,8", "241,192,2000,1,6", "128,192,2100,1,0", "469,192,2500,128,2,3500:0:0:0:0:",
               "298,192,4000,128,4,6000:0:0:0:0:", "412,192,4000,1,2", "412,192,4300,1,2", "440,192,4300,1,6",
               "497,192,5000,1,0", "469,192,5200,1,6", "327,192,5900,1,0", "355,192,6050,1,2"}));

    EXPECT_EQ(Each(beatmap, &NoteItem::targetLane),
              (std::vector{0, 21, 100, 100, 121, 0, 41, 7, 202, 117, 117, 4, 50, 100, 13}));
    EXPECT_EQ(beatmap.TotalWeight(), 132);
    EXPECT_EQ(beatmap.noteList.back()->lastBatchCount, 4);
    using enum PairNoteType;
    auto pairs = Each(beatmap, &NoteItem::pairNoteType);
    EXPECT_EQ(std::vector(pairs.begin(), pairs.begin() + 7),
              (std::vector{PairNoteFirst, PairNoteSecond, None, None, None, PairNoteFirst, PairNoteSecond}));
    EXPECT_EQ(log.Texts(),
              (std::vector<std::string>{
                  "Beatmap issue: note is invalid at time=4.3s lane=15 W=True F=True C=False Hold=False"}));
}

TEST(Beatmap, SlidesShareTheirPaths) {
    auto beatmap = Prepare(GameModeType::Catch, Chart({"15,192,1000,1,6", "213,192,2000,1,6", "15,192,3000,1,6"}));
    EXPECT_EQ(Each(beatmap, &NoteItem::targetLane), (std::vector{120, 126, 120}));
    auto& slides = CatchGameConfig::Instance().antiClockwiseSlashConfigs;
    EXPECT_EQ(beatmap.noteList[0]->slashConfig, slides[0]);
    EXPECT_EQ(beatmap.noteList[1]->slashConfig, slides[6]);
    EXPECT_EQ(beatmap.noteList[2]->slashConfig, slides[0]);
    EXPECT_EQ(CatchGameConfig::Instance().clockwiseSlashConfigs[0]->end2D, engine::vec2(2.5f, 4.2f));
    EXPECT_EQ(slides[9]->end2D, engine::vec2(-2.5f, 4.2f));
}

TEST(Beatmap, CloseNotesOfOneLaneAreASequence) {
    auto beatmap = Prepare(GameModeType::Catch,
                           Chart({"90,192,1000,1,0", "90,192,1200,1,0", "90,192,1400,1,0", "90,192,2000,1,0"}));
    EXPECT_EQ(Each(beatmap, &NoteItem::sequenceIndex), (std::vector{0, 1, 2, 0}));
    EXPECT_EQ(Each(beatmap, &NoteItem::sequenceLength), (std::vector{3, 3, 3, 0}));
    EXPECT_EQ(Each(beatmap, &NoteItem::accuracyWeight), (std::vector{10, 1, 1, 10}));
    EXPECT_FLOAT_EQ(beatmap.noteList[2]->sequenceOffsetTime, 0.4f);
}

// Only a chart in a data file can name these.
TEST(Beatmap, LanesWithoutNotesStayEmptyAndOthersAreRefused) {
    engine::LogCapture log;
    const auto prepare = [](int lane) {
        ParsedBeatmap beatmap;
        beatmap.parsedNoteItems.resize(1);
        beatmap.parsedNoteItems[0].targetLane = lane;
        auto info = std::make_shared<BeatmapInfo>();
        info->baseBeatmap = std::make_shared<ParsedBeatmap>(beatmap);
        BeatmapPreparer preparer;
        preparer.SetConfig({GameModeType::Slash, BeatmapModType::None});
        return preparer.LoadBeatmap(*info).noteList.size();
    };
    EXPECT_EQ(prepare(2), 1u);
    EXPECT_EQ(prepare(22), 1u);
    EXPECT_TRUE(log.Texts().empty());
    EXPECT_THROW(prepare(52), std::out_of_range);
    EXPECT_EQ(log.Texts(), std::vector<std::string>{"Unexpected laneIndex: 52"});
}

TEST(Beatmap, ModifiersMoveNotesBeforeRingsLookForTheirArrows) {
    engine::LogCapture log;
    auto text = Chart({"42,192,1000,1,0", "327,192,1200,1,0", "42,192,2000,1,8"});
    auto bullets = Prepare(GameModeType::Slash, text, BeatmapModType::SlashArrowToBullet);
    EXPECT_EQ(Each(bullets, &NoteItem::targetLane), (std::vector{16, 10, 16}));
    EXPECT_EQ(log.Texts(),
              std::vector<std::string>{"Unexpected post-slash touch note without a mother note assigned."});

    auto down = Prepare(GameModeType::Slash, text, BeatmapModType::SlashArrowToDownArrow);
    EXPECT_EQ(down.noteList[2]->HitDirection(), NoteHitDirection::Down);
    EXPECT_EQ(&down.noteList[1]->RenderingDirectionConfig(), down.noteList[0]->slashConfig.get());
}

TEST(Beatmap, DamagedTextsGiveNotesOrOneError) {
    struct Case {
        const char* what;
        std::string text;
        int notes;  // -1: an error
        int line;   // of the error
        size_t warnings = 0;
    };
    const std::string good = Chart({"42,192,1000,1,0", "42,192,2000,1,0"});
    const Case cases[] = {
        {"cut at a line's end", good.substr(0, good.size() - 18), 1, 0},
        {"cut inside a line", good.substr(0, good.size() - 6), -1, 8},
        {"binary", std::string(5000, '\x07') + std::string(300, '\0') + "\xff\xfe[", 0, 0},
        {"one endless line outside a section", std::string(1000000, 'x'), 0, 0},
        {"place out of range", Chart({"99999999999,192,1000,1,0", "42,192,2000,1,0"}), 1, 0, 1},
        {"time out of range", Chart({"42,192,99999999999,1,0"}), -1, 7},
        {"no size", Chart({"42,192,1000,1,0"}, ""), -1, 7},
        {"size 0", Chart({"42,192,1000,1,0"}, "CircleSize:0"), -1, 7},
        {"size below 0", Chart({"42,192,1000,1,0"}, "CircleSize:-3"), -1, 7},
        {"size is a word", Chart({"42,192,1000,1,0"}, "CircleSize:many"), -1, 4},
        {"a far too long note", Chart({"483,192,1000,128,0,62001"}), 0, 0},
        {"a column that is ignored", Chart({"128,192,1000,1,0"}), 0, 0},
        {"held without an end", Chart({"483,192,1000,128,0"}), -1, 7},
    };
    for (auto& c : cases) {
        engine::LogCapture log;
        int notes, line = 0;
        try {
            notes = int(ParsedBeatmap::Parser(GameModeType::Slash).Parse(c.text).parsedNoteItems.size());
        } catch (const BeatmapError& error) {
            notes = -1;
            line = error.line;
        }
        EXPECT_EQ(notes, c.notes) << c.what;
        EXPECT_EQ(line, c.line) << c.what;
        EXPECT_EQ(log.Lines().size(), c.warnings) << c.what;
    }
}

TEST(Beatmap, MetadataIsReadAsWritten) {
    auto data = BeatmapMetadata::Parse(
        "[General]\nAudioFilename: song.ogg\n[Metadata]\nTitle:Night: Courier\nArtist:Band\nCreator:Me\nVersion:Hard\n"
        "[TimingPoints]\n0,500,4\n1000,-100,4\n");
    EXPECT_EQ(data.ToSummaryString(),
              "Audio: song.ogg\nTitle: Night\nArtist: Band\nCreator: Me\nVersion: Hard\nBPM: -599");
    EXPECT_EQ(BeatmapMetadata::Parse("[General]\nAudioFilename:song.ogg\n[TimingPoints]\n0,0,4\n").audioFile,
              "song.ogg");
    EXPECT_EQ(BeatmapMetadata::Parse("[TimingPoints]\n0,0,4\n").bpm, 0);
    EXPECT_THROW(BeatmapMetadata::Parse("[TimingPoints]\n0\n"), BeatmapError);
}

namespace {
struct Scenery : engine::Component, VisualCueReceiver, VisualCueReceiverSource, HeardMusicTime {
    double time = 0;
    std::string trace;
    double HeardPlaybackTime() const override { return time; }
    VisualCueReceiver* GetGameplaySceneController() override { return this; }
    void HandleVisualEffect(const VisualBeatmapItem& item) override {
        trace += "cue" + std::to_string(int(item.type)) + " ";
    }
    void HandleBeat(int beat, float) override { trace += std::to_string(beat) + " "; }
};
}  // namespace

TEST(Beatmap, CuesAndBeatsFollowTheMusic) {
    engine::FrameLoop loop;
    engine::World world(loop);
    auto& scenery = world.Root().Add<Scenery>();
    auto& controller = world.Root().Add<VisualBeatmapController>();
    auto info = std::make_shared<BeatmapInfo>();
    info->visualBeatmap = std::make_shared<ParsedVisualBeatmap>(
        ParsedVisualBeatmap::Parser("test").Parse("[Difficulty]\nCircleSize:2\n[TimingPoints]\n0,500,4\n3000,500,4\n"
                                                  "[HitObjects]\n0,0,0,1,0\n0,0,500,1,4\n300,0,1500,1,2\n"));
    controller.Initialize(scenery, scenery);
    controller.LoadVisualBeatmap(info.get());
    controller.StartPlaying();
    for (double time : {0.9, 1.1, 1.6, 2.2, 3.02, 3.6, 4.0}) {
        scenery.time = time;
        loop.Run(0.016);
    }
    EXPECT_EQ(scenery.trace, "cue1 cue3 1 2 cue5 3 4 0 ");  // the last tempo point ends the beat
}
