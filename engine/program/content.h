// The designers' files of the program.
#pragma once
#include "engine/objects/library.h"

namespace engine {

std::filesystem::path AssetFolder();  // `assets`, looked for from the program's own folder upwards; throws without it
void AddContent(Library&);            // loaders for pictures and sounds, and the songs and sounds that the build made

// Logs what was found wrong since the last call.
void LogProblems(Library&);

// Brings changed files into the running world, a few times a second, until the owner ends.
void WatchForChanges(const Owner&, Library&, World&);

}  // namespace engine
