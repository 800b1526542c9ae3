// Where the letters of a text go: fonts, lines, directions, tags. Main thread.
#pragma once
#include "engine/graphics/text_atlas.h"

namespace engine {

struct TextStyle {
    float size = 14;
    Font font = Font::Text;
    float width = 0;        // lines are broken to fit into it; 0: only where the text says so
    float lineSpacing = 1;  // times the usual height
    // <size=20>, <size=150%>, <color=#2EE6FF>, <color=gold>, and </size>, </color>. Switched off for text that comes
    // from players.
    bool tags = true;

    bool operator==(const TextStyle&) const = default;
};

struct PlacedLetter {
    vec2 pen;  // from the top left corner of the text, y up; x from the start of its line
    float size;
    const AtlasGlyph* glyph;
    vec4 color;  // of a tag
    bool hasColor;
};
struct TextLine {
    size_t begin, end;  // in the letters
    float width;
};
struct TextLayout {
    std::vector<PlacedLetter> letters;
    std::vector<TextLine> lines;
    vec2 size{0};
};

TextLayout LayOutText(std::string_view text, const TextStyle&);

}  // namespace engine
