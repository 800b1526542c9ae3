#include "engine/graphics/text_layout.h"

#include <fribidi.h>
#include <hb.h>
#include <linebreak.h>

#include <charconv>

namespace engine {
namespace {

struct Look {  // what tags change
    float size;
    vec4 color{1};
    bool hasColor = false;
    bool isCode = false;  // to be copied by hand: no letter looks like another one
};

// The text without its tags, one element for each character.
struct Characters {
    std::vector<uint32_t> codes;
    std::vector<uint16_t> look;  // index into looks
    std::vector<Look> looks;
};

uint32_t NextCharacter(std::string_view text, size_t& at) {
    const auto first = uint8_t(text[at++]);
    if (first < 0x80) return first;
    const int more = first >= 0xF0 ? 3 : first >= 0xE0 ? 2 : 1;
    uint32_t code = first & (0x3F >> more);
    for (int i = 0; i < more; ++i, ++at) {
        if (at >= text.size() || (text[at] & 0xC0) != 0x80) return 0xFFFD;
        code = code << 6 | (text[at] & 0x3F);
    }
    return first < 0xC0 || first > 0xF7 || code > 0x10FFFF ? 0xFFFD : code;
}

bool ReadColor(std::string_view name, vec4& color) {
    static const std::map<std::string_view, vec4> named{
        {"black", {0, 0, 0, 1}},      {"blue", {0, 0, 1, 1}}, {"green", {0, .5f, 0, 1}}, {"orange", {1, .65f, 0, 1}},
        {"purple", {.5f, 0, .5f, 1}}, {"red", {1, 0, 0, 1}},  {"white", {1, 1, 1, 1}},   {"yellow", {1, 1, 0, 1}},
    };
    if (auto found = named.find(name); found != named.end()) {
        color = found->second;
        return true;
    }
    return ReadHexColor(color, name);
}

// Reads "<size=12px>" and the like at `at`; answers its length, or 0 if there is none. Between <code> and </code> the
// text has no other tags.
size_t ReadTag(std::string_view text, size_t at, float usualSize, std::vector<Look>& open) {
    const size_t end = text.find('>', at);
    if (end == text.npos) return 0;
    std::string_view tag = text.substr(at + 1, end - at - 1);
    const size_t length = end + 1 - at;
    if (tag == "code" || tag == "/code") {
        open.back().isCode = tag == "code";
        return length;
    }
    if (open.back().isCode) return 0;
    if (tag == "/size") {
        open.back().size = usualSize;
        return length;
    }
    if (tag == "/color") {
        open.back().hasColor = false;
        return length;
    }
    if (tag.starts_with("color=") && ReadColor(tag.substr(6), open.back().color)) {
        open.back().hasColor = true;
        return length;
    }
    if (tag.starts_with("size=")) {
        tag.remove_prefix(5);
        float size;
        const auto [rest, error] = std::from_chars(tag.data(), tag.data() + tag.size(), size);
        const std::string_view ending(rest, size_t(tag.data() + tag.size() - rest));
        if (error != std::errc() || (ending != "" && ending != "px" && ending != "%")) return 0;
        open.back().size = ending == "%" ? usualSize * size / 100 : size;
        return length;
    }
    return 0;
}

Characters ReadCharacters(std::string_view text, const TextStyle& style) {
    Characters read;
    read.looks.push_back({style.size});
    for (size_t at = 0; at < text.size();) {
        if (style.tags && text[at] == '<') {
            read.looks.push_back(read.looks.back());
            if (const size_t length = ReadTag(text, at, style.size, read.looks)) {
                at += length;
                continue;
            }
            read.looks.pop_back();
        }
        const uint32_t code = NextCharacter(text, at);
        const bool isSkinColor = code >= 0x1F3FB && code <= 0x1F3FF;  // of the emoji before it; ours have one colour
        if (code == '\r' || isSkinColor) continue;
        read.codes.push_back(code == '\t' ? ' ' : code);
        read.look.push_back(uint16_t(read.looks.size() - 1));
    }
    return read;
}

// Letters next to each other that one font draws in one direction, size and colour.
struct Run {
    size_t begin, end;
    int face;
    uint16_t look;
    FriBidiLevel level;
};

class Layouter {
public:
    Layouter(std::string_view text, const TextStyle& style)
        : style_(style), text_(ReadCharacters(text, style)), levels_(text_.codes.size(), 0) {}

    TextLayout Run() {
        const auto& codes = text_.codes;
        for (size_t begin = 0; begin <= codes.size();) {
            const size_t end = size_t(std::find(codes.begin() + long(begin), codes.end(), '\n') - codes.begin());
            AddParagraph(begin, end);
            begin = end + 1;
        }
        return std::move(layout_);
    }

private:
    void AddParagraph(size_t begin, size_t end) {
        FindDirections(begin, end);
        if (style_.width <= 0 || begin == end) return AddLine(begin, end);

        std::vector<float> advances(end - begin, 0);
        for (const engine::Run& run : FindRuns(begin, end)) Shape(run, 0, &advances[0] - begin);
        const std::vector<char> breaks = FindBreaks(begin, end);
        size_t lineBegin = begin, lastBreak = begin;
        float width = 0, widthAtBreak = 0;
        for (size_t i = begin; i < end; ++i) {
            const bool isSpace = text_.codes[i] == ' ';
            if (!isSpace && width + advances[i - begin] > style_.width * 1.0001f && i > lineBegin) {
                if (lastBreak == lineBegin) {  // one long word: break it here
                    lastBreak = i;
                    widthAtBreak = width;
                }
                AddLine(lineBegin, lastBreak);
                lineBegin = lastBreak;
                width -= widthAtBreak;
            }
            width += advances[i - begin];
            if (breaks[i - begin] == LINEBREAK_ALLOWBREAK) {
                lastBreak = i + 1;
                widthAtBreak = width;
            }
        }
        AddLine(lineBegin, end);
    }

    std::vector<char> FindBreaks(size_t begin, size_t end) const {
        static const bool isReady = (init_linebreak(), true);
        (void)isReady;
        // The library ends the program when it meets the letters of flags, or this number, which is no character.
        auto isUnknown = [](uint32_t code) { return (code >= 0x1F1E6 && code <= 0x1F1FF) || code == 0xFFFF; };
        std::vector<uint32_t> codes(text_.codes.begin() + long(begin), text_.codes.begin() + long(end));
        std::replace_if(codes.begin(), codes.end(), isUnknown, 'a');
        std::vector<char> breaks(codes.size());
        set_linebreaks_utf32(codes.data(), codes.size(), "", breaks.data());
        return breaks;
    }

    void FindDirections(size_t begin, size_t end) {
        constexpr uint32_t firstFromRightToLeft = 0x590;
        const uint32_t* codes = text_.codes.data() + begin;
        const auto length = FriBidiStrIndex(end - begin);
        if (std::none_of(codes, codes + length, [](uint32_t c) { return c >= firstFromRightToLeft && c < 0x1100; }) &&
            std::none_of(codes, codes + length, [](uint32_t c) { return c >= 0xFB1D && c < 0xFF00; }))
            return;
        std::vector<FriBidiCharType> types(end - begin);
        std::vector<FriBidiBracketType> brackets(end - begin);
        fribidi_get_bidi_types(codes, length, types.data());
        fribidi_get_bracket_types(codes, length, types.data(), brackets.data());
        FriBidiParType direction = FRIBIDI_PAR_ON;  // from its first letter
        if (!fribidi_get_par_embedding_levels_ex(types.data(), brackets.data(), length, &direction,
                                                 levels_.data() + begin))
            std::fill(levels_.begin() + long(begin), levels_.begin() + long(end), FriBidiLevel(0));
    }

    std::vector<engine::Run> FindRuns(size_t begin, size_t end) const {
        std::vector<engine::Run> runs;
        int face = TextAtlas::missingFace;
        for (size_t i = begin; i < end; ++i) {
            face = Letters().FaceFor(text_.codes[i], style_.font, face);
            if (runs.empty() || runs.back().face != face || runs.back().look != text_.look[i] ||
                runs.back().level != levels_[i])
                runs.push_back({i, i, face, text_.look[i], levels_[i]});
            runs.back().end = i + 1;
        }
        return runs;
    }

    // Adds the run's letters to the layout, or only measures each character. Answers where the pen goes.
    float Shape(const engine::Run& run, float pen, float* advances = nullptr) {
        const Look& look = text_.looks[run.look];
        auto put = [&](size_t character, float advance, vec2 offset, uint32_t glyph) {
            if (advances)
                advances[character] += advance * look.size;
            else
                layout_.letters.push_back({vec2(pen, baseline_) + offset * look.size, look.size,
                                           &Letters().Glyph(run.face, glyph), look.color, look.hasColor});
            pen += advance * look.size;
        };
        if (run.face == TextAtlas::missingFace) {
            for (size_t i = run.begin; i < run.end; ++i) put(i, .6f, vec2(0), 0);
            return pen;
        }
        static hb_buffer_t* const buffer = hb_buffer_create();
        hb_buffer_clear_contents(buffer);
        hb_buffer_add_utf32(buffer, text_.codes.data(), int(text_.codes.size()), unsigned(run.begin),
                            int(run.end - run.begin));
        hb_buffer_set_direction(buffer, run.level % 2 ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
        hb_buffer_guess_segment_properties(buffer);
        static const hb_feature_t plain{HB_TAG('s', 's', '0', '2'), 1, 0, unsigned(-1)};  // the font's own letters
        hb_shape(Letters().Shaper(run.face), buffer, &plain, look.isCode ? 1 : 0);
        unsigned count;
        const hb_glyph_info_t* glyphs = hb_buffer_get_glyph_infos(buffer, &count);
        const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer, &count);
        constexpr float unit = 1 / (64.f * TextAtlas::em);
        for (unsigned i = 0; i < count; ++i)
            put(glyphs[i].cluster, float(places[i].x_advance) * unit,
                vec2(places[i].x_offset, places[i].y_offset) * unit, glyphs[i].codepoint);
        return pen;
    }

    void AddLine(size_t begin, size_t end) {
        while (end > begin && text_.codes[end - 1] == ' ') --end;  // hangs over the edge unseen
        std::vector<engine::Run> runs = FindRuns(begin, end);
        float size = begin < text_.look.size() ? 0 : style_.size;
        for (const auto& run : runs) size = std::max(size, text_.looks[run.look].size);
        if (runs.empty()) size = style_.size;

        const vec2 extent = Letters().LineExtent(style_.font) * size;
        const float height = (extent.x + extent.y) * style_.lineSpacing;
        baseline_ = -layout_.size.y - extent.x - (height - extent.x - extent.y) / 2;
        OrderForReading(runs);
        const size_t firstLetter = layout_.letters.size();
        float pen = 0;
        for (const auto& run : runs) pen = Shape(run, pen);
        layout_.lines.push_back({firstLetter, layout_.letters.size(), pen});
        layout_.size = {std::max(layout_.size.x, pen), layout_.size.y + height};
    }

    // From the order of writing to that on the line: what runs backwards is turned round, the innermost first.
    static void OrderForReading(std::vector<engine::Run>& runs) {
        int highest = 0;
        for (const auto& run : runs) highest = std::max(highest, int(run.level));
        for (int level = highest; level > 0; --level)
            for (auto at = runs.begin(); at != runs.end();) {
                auto isInside = [level](const engine::Run& run) { return run.level >= level; };
                const auto first = std::find_if(at, runs.end(), isInside);
                at = std::find_if_not(first, runs.end(), isInside);
                std::reverse(first, at);
            }
    }

    const TextStyle& style_;
    const Characters text_;
    std::vector<FriBidiLevel> levels_;
    TextLayout layout_;
    float baseline_ = 0;
};

}  // namespace

TextLayout LayOutText(std::string_view text, const TextStyle& style) {
    return Layouter(text, style).Run();
}

}  // namespace engine
