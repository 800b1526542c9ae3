// Lets data files name charts. A file's name says what it holds: slash-easy, catch, scenes.
#include "engine/base/storage.h"
#include "engine/objects/library.h"
#include "engine/objects/renewal.h"
#include "game/content/beatmap/chart_text.h"
#include "game/content/beatmap/parsed_beatmap.h"
#include "game/content/beatmap/visual_beatmap.h"

namespace Durazi {

// A stem that begins with "scenes" goes to the cue parser; for other stems ModeOfFile derives the
// mode from the name.
static std::shared_ptr<engine::Object> ReadChart(const std::filesystem::path& path) {
    const std::string name = path.stem();
    const std::string text = engine::ReadWholeFile(path).value_or("");
    try {
        if (name.starts_with("scenes")) {
            // The song is named by the folder that holds the file: a path ending in abc/scenes.osu
            // gives "abc".
            const std::string song = path.parent_path().filename();
            return std::make_shared<ParsedVisualBeatmap>(ParsedVisualBeatmap::Parser(song).Parse(text));
        }
        return std::make_shared<ParsedBeatmap>(ParsedBeatmap::Parser(ParsedBeatmap::ModeOfFile(name)).Parse(text));
    } catch (const BeatmapError& error) {
        // Only BeatmapError is translated into the loader's error type, with its line as a
        // separate number. Other exceptions pass through unchanged.
        throw engine::ParseError(error.line, error.what());
    }
}
static const engine::FileLoader charts(".osu", {ReadChart});
static const engine::RenewedInPlace<ParsedBeatmap> notes;
static const engine::RenewedInPlace<ParsedVisualBeatmap> cues;

}  // namespace Durazi
