// The dancer is one more player of the score: rows of moves, written for the hardest level. From them come the moves
// of every level, and a simple body says which of them nobody could dance.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "score.h"

namespace songs {

enum class Mode { Slash, Catch };
enum class Level { Easy, Normal, Hard };
enum class Side { Left, Right, Both };

enum class Kind {
    // Slash
    Stroke,       // `way`: where the hand goes
    CrossStroke,  // on the other hand's side
    AirStroke,
    AirCrossStroke,
    Strokes,  // both hands, mirrored
    Circles,  // an arm that keeps circling
    Tail,     // circles that grow out of the stroke before them
    AirCircles,
    ArmOut,
    ArmLow,
    ArmCross,  // low on the other side
    Lean,      // long: stay there
    Dodge,     // away from `side`
    Duck,
    // Catch
    Touch,    // `place`; long: keep the hand there
    Touches,  // both hands on one place
    SlideOut,
    SlideIn,
    CurveOut,
    CurveIn,
    Clockwise,
    AntiClockwise,
    Wheel,
    // both
    Shake
};

struct Move {
    Kind kind = Kind::Stroke;
    int step = 0, length = 1;
    Side side = Side::Right;
    int way = 0;           // on the number pad, as a player sees it: 8 up, 4 left
    int place = 0;         // Catch: 0 to 9 round the player from the top left downwards, 10 the middle
    bool anyHand = false;  // whichever rested longer; `way` is then as the right hand sees it
    bool isShown = false;  // by a teacher: no player has to be able to do it
    double accent = 0;     // how much the music asks for it
    std::string row;       // "both"
    std::string line;      // "assets/songs/lanterns-up/score.txt:58"
    bool IsLong() const;
};

int MirrorWay(int way);

// What a body can't do.
struct Refusal {
    std::string line;   // of the score: "assets/songs/lanterns-up/score.txt:58"
    std::string place;  // "drop 5.1 both"
    std::string why;    // "left hand has only 0.23 s"
};

// What is danced in one chart.
struct Dance {
    Mode mode;
    Level level;
    std::vector<Move> moves;
    std::vector<Refusal> refusals;
};
// A line for each that needs another move. What a refrain repeats is said once.
std::vector<std::string> WhatNobodyCanDo(const std::string& chart, const Dance& dance);
Dance Choreograph(const Song& song, Mode mode, Level level);
std::vector<Dance> Dances(const Song& song);  // of every mode and level; a tutorial has one for each mode

}  // namespace songs
