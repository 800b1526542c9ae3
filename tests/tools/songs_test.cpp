// The scores of songs: what is read, how it becomes charts, and which faults are found.
#include <gmock/gmock.h>

#include <fstream>

#include "tools/songs/charts.h"
#include "tools/songs/mix.h"

using namespace songs;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

class SongsTest : public testing::Test {
protected:
    // 120 beats a minute: a step is 0.125 s, a bar 2 s.
    Song Read(const std::string& sections) {
        Write("band.txt",
              "sound kick drum tone 50 pitch none leads duck\n"
              "sound lead tone wave saw pitch key centre 60\n"
              "sound keys tone wave sine pitch chord centre 60\n"
              "sound bass tone wave sine pitch root centre 36\n");
        Write(
            "score.txt",
            "tempo 120\nkey C major\ntrack kick kick\ntrack lead lead\ntrack keys keys\ntrack bass bass\n" + sections);
        return ReadSong(folder_ / "score.txt", folder_ / "band.txt");
    }
    static std::vector<int> Pitches(Song& song, const std::string& track) {
        std::vector<int> pitches;
        for (auto& note : song.FindTrack(track)->notes) pitches.push_back(static_cast<int>(note.pitch));
        return pitches;
    }
    void TearDown() override { std::filesystem::remove_all(folder_); }

private:
    void Write(const std::string& name, const std::string& text) {
        std::filesystem::create_directories(folder_);
        std::ofstream(folder_ / name) << text;
    }
    std::filesystem::path folder_ =
        std::filesystem::temp_directory_path() / ("songs_test_" + std::to_string(::getpid()));
};

// The hit objects of a chart without their sample fields.
std::vector<std::string> HitObjects(const std::string& chart) {
    std::istringstream text(chart.substr(chart.find("[HitObjects]\n") + 13));
    std::vector<std::string> objects;
    for (std::string line; std::getline(text, line);) objects.push_back(line.substr(0, line.rfind("0:0:0:0:") - 1));
    return objects;
}

TEST_F(SongsTest, ReadsWhatTracksPlay) {
    Song song = Read(
        "phrase tune | 1-3-5-8-1#------ |\n"
        "section one 2\nchords C Am,F/A\nlead $tune | %\nkeys x-------------- - | x---------------\nbass "
        "1...3...5...8...\n"
        "section two 1 like one\nlead $tune ~\nkeys -\n");
    EXPECT_THAT(Pitches(song, "lead"), ElementsAre(60, 64, 67, 72, 61, 60, 64, 67, 72, 61, 55, 60, 64, 67, 55));
    EXPECT_EQ(song.FindTrack("lead")->notes[4].length, 8);
    // A held chord changes with the harmony, in its nearest inversion.
    EXPECT_THAT(Pitches(song, "keys"), ElementsAre(55, 60, 64, 57, 60, 64, 57, 60, 65));
    EXPECT_THAT(Pitches(song, "bass"), ElementsAre(36, 40, 43, 48, 33, 36, 33 + 7, 45, 36, 40, 43, 48));
    EXPECT_EQ(song.Place(song.stepsPerBar + 4), "one 2.5");
    EXPECT_DOUBLE_EQ(song.Length(), 6);
}

TEST_F(SongsTest, NamesTheLineOfAMistake) {
    const std::pair<const char*, const char*> mistakes[] = {
        {"section a 1\nchords C\nlead 1---1---1---1--\n", "score.txt:9: a bar has 15 steps"},
        {"section a 1\nchords C\nlead 1---------------|%\n", "score.txt:9: 2 bars in a section of 1"},
        {"section a 1\nchords C\nflute 1---------------\n", "score.txt:9: no track is named 'flute'"},
        {"section a 1\nchords C\nlead $hook\n", "score.txt:9: no phrase is named 'hook'"},
        {"section a 1\nchords H7\n", "score.txt:8: no note is named 'H7'"},
        {"track x lead cutof 400\n", "score.txt:7: no sound has a setting 'cutof'"},
        {"track x lead cutoff 4oo\n", "score.txt:7: '4oo' is no number"},
        {"section a 1\nlead 1---------------\n", "section a has no chords"},
    };
    for (auto& [text, message] : mistakes) {
        std::string complaint;
        try {
            Read(text);
        } catch (const std::runtime_error& error) {
            complaint = error.what();
        }
        EXPECT_THAT(complaint, HasSubstr(message));
    }
}

// Every kind of move becomes the hit object from which the game reads the same note.
TEST_F(SongsTest, WritesEveryMoveAsItsHitObject) {
    const struct {
        const char* row;
        std::vector<std::string> objects;
    } moves[] = {
        {"slash hands  ....6...........", {"241,192,500,1,0"}},
        {"slash hands  ....9...........", {"156,192,500,1,8"}},
        {"slash left   ....6...........", {"71,192,500,1,0"}},
        {"slash cross  ....8...........", {"156,192,500,1,2"}},
        {"slash air    ....8...........", {"156,192,500,1,4"}},
        {"slash aircross ....8.........", {"156,192,500,1,6"}},
        {"slash both   ....6...........", {"241,192,500,1,0", "71,192,500,1,0"}},
        {"slash rings  ....r----.......", {"355,192,500,1,2", "355,192,750,1,2", "355,192,1000,1,2"}},
        {"slash rings  ....L...........", {"327,192,500,1,6"}},
        {"slash arms   ....r...L.......", {"440,192,500,1,4", "412,192,1000,1,0"}},
        {"slash reach  ....l...........", {"412,192,500,1,2"}},
        {"slash body   ....l...........", {"469,192,500,1,0"}},
        {"slash body   ....r-------....", {"497,192,500,128,0,1500"}},
        {"slash avoid  ....l.......u...", {"469,192,500,1,2", "469,192,1500,1,6"}},
        {"slash shake  ....x-----------", {"298,192,500,128,0,2000"}},
        {"catch touch  ....2...........", {"71,192,500,1,0"}},
        {"catch touch  ....9---........", {"298,192,500,1,0", "298,192,750,1,0"}},
        {"catch touch  ....c...........", {"355,192,500,1,0"}},
        {"catch both   ....7...........", {"241,192,500,1,8"}},
        {"catch out    ....7...........", {"241,192,500,1,4"}},
        {"catch in     ....7...........", {"241,192,500,1,2"}},
        {"catch curveout ....7.........", {"241,192,500,1,12"}},
        {"catch curvein ....7..........", {"241,192,500,1,10"}},
        {"catch round  ....7...........", {"241,192,500,1,14"}},
        {"catch back   ....7...........", {"241,192,500,1,6"}},
        {"catch wheel  ....l...........", {"384,192,500,1,0"}},
        {"catch shake  ....x-----------", {"497,192,500,128,0,2000"}},
    };
    for (auto& move : moves) {
        std::string row = move.row;
        row.resize(row.find_last_of(' ') + 17, '.');
        const Song song = Read(std::string("section a 1\nchords C\n") + row + "\n");
        const Mode mode = row[0] == 's' ? Mode::Slash : Mode::Catch;
        std::vector<std::string> complaints;
        const auto danced = Choreograph(song, mode, Level::Hard, complaints);
        EXPECT_THAT(HitObjects(WriteChart(song, mode, Level::Hard, danced)), testing::ElementsAreArray(move.objects))
            << row;
        EXPECT_THAT(complaints, ElementsAre()) << row;
    }
}

TEST_F(SongsTest, TheBodyComplainsByPlace) {
    const std::pair<const char*, const char*> impossible[] = {
        {"slash right 2.2.............", "a 1.3 right: right hand has only 0.25 s"},
        {"catch touch 9...5...........", "a 1.5 touch: right hand has 40 inches to go in 0.50 s"},
        {"slash body  l...r...........", "a 1.5 body: body has 18 inches to go in 0.50 s"},
    };
    for (auto& [row, complaint] : impossible) {
        const Song song = Read(std::string("section a 1\nchords C\n") + row + "\n");
        std::vector<std::string> complaints;
        Choreograph(song, row[0] == 's' ? Mode::Slash : Mode::Catch, Level::Hard, complaints);
        EXPECT_THAT(complaints, ElementsAre(complaint));
    }
}

// Easier charts leave moves out but never shift them.
TEST_F(SongsTest, EasierLevelsKeepTheStrongestMoves) {
    const Song song = Read("section a 4\nchords C\nslash hands 2.2.6.6.2.2.6...\n");
    std::vector<std::vector<int>> steps;
    for (Level level : {Level::Easy, Level::Normal, Level::Hard}) {
        std::vector<std::string> complaints;
        steps.emplace_back();
        for (auto& move : Choreograph(song, Mode::Slash, level, complaints)) steps.back().push_back(move.step);
    }
    EXPECT_THAT(steps[0], ElementsAre(0, 8, 16, 24, 32, 40, 48));  // the last 1.9 s are free
    EXPECT_THAT(steps[1], testing::IsSupersetOf(steps[0]));
    EXPECT_EQ(steps[2].size(), 28u);
}

TEST_F(SongsTest, PlaysNotesWhenTheyAreWritten) {
    const Song song = Read("section a 2\nchords C\nkick ........x....... | ................\n");
    const Stereo sound = MixSong(song);
    size_t first = 0;
    while (first < sound.Size() && std::abs(sound.left[first]) < 0.02f) ++first;
    EXPECT_NEAR(static_cast<double>(first) / sampleRate, 1.0, 0.002);
    EXPECT_LT(TruePeak(sound), 0.8);
}

}  // namespace
