// A whole play without a window, as fast as the machine can: for tests, tools and measurements.
#pragma once
#include <filesystem>

#include "game/devtools/filmed_players.h"
#include "game/gameplay/end_game_info.h"

namespace Durazi {

class GameEngineManager;
class GameSetupControllerV3;
class GameTimeController;

// What happens at some moment of the song, in place of the players' bodies and hands:
//     10.25 lane 0 1         fills what judges a lane's notes, or empties it with 0
//     10.25 2 lane 0 1       the same for player 2
//     12 shake 3             one frantic movement with this energy
//     20 calories 5
//     30 pause 2             for 2 seconds
//     40 retry               or leave
struct RehearsalStep {
    double time = 0;  // seconds of the song as it is heard
    int player = 0;
    std::string what;
    std::vector<double> values;

    static std::vector<RehearsalStep> ReadScript(std::string_view text);  // throws, with the line that is wrong
};

// Silent music of some length, with the charts of a song.
engine::Asset<MusicInfo> SilentSong(const MusicInfo& song, double seconds);

class Rehearsal {
public:
    // Nobody else may have a frame loop or a content library that the play needs at the same time. The people of a
    // film play in front of the camera; it begins with the song.
    Rehearsal(engine::FrameLoop& loop, engine::World& world, GameplayConfig config,
              const std::filesystem::path& film = {});
    Rehearsal(const Rehearsal&) = delete;
    ~Rehearsal();

    std::vector<RehearsalStep> script;  // by time

    void Run(double frameSeconds);  // what passes from one picture to the next
    // Until the play ends. Null: it has not ended after so many seconds.
    std::shared_ptr<EndGameInfo> RunToEnd(double frameSeconds, double mostSeconds = 600);

    GameEngineManager& Engines() const { return *engines_; }
    GameTimeController& Time() const { return *time_; }
    GameSetupControllerV3& Setup() const { return *setup_; }
    const std::shared_ptr<EndGameInfo>& Result() const { return result_; }
    int Ends() const { return ends_; }

private:
    void Do(const RehearsalStep& step);
    void RunWithFilm(double frameSeconds);

    const bool cameraWasOff_;
    std::optional<FilmedPlayers> people_;
    engine::FrameLoop& loop_;
    engine::Ref<GameEngineManager> engines_;
    engine::Ref<GameTimeController> time_;
    engine::Ref<GameSetupControllerV3> setup_;
    std::shared_ptr<EndGameInfo> result_;
    size_t nextStep_ = 0;
    std::optional<double> resumeAt_;  // of a pause in the script
    int ends_ = 0;
};

}  // namespace Durazi
