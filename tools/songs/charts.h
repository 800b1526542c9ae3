// Writes what is danced as charts in the osu! text format, which the game reads.
#pragma once
#include <string>
#include <vector>

#include "dance.h"

namespace songs {

// "slash-easy"; of a tutorial, which has one chart for each mode, "slash".
std::string ChartName(const Song& song, const Dance& dance);
std::string WriteChart(const Song& song, const Dance& dance);

// How lively the scene is in each section, its explosions and the beats.
std::string WriteScenes(const Song& song);

}  // namespace songs
