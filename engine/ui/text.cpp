#include "engine/ui/text.h"

template struct engine::Registered<engine::Text>;

namespace engine {

void Text::Fields(FieldList& f) {
    Graphic::Fields(f);
    FIELDS(f, text, size, font, align, place, wrap, lineSpacing, tags, glow, colors);
}
const Material& Text::UsualMaterial() const {
    static const Material& letters = InterfaceMaterial("Text");
    return letters;
}

const TextLayout& Text::GetLayout() {
    const TextStyle style = Style(wrap ? GetNode().Area().Size().x : 0);
    const uint32_t atlas = Letters().Generation();
    if (known_.atlas != atlas || known_.text != text || known_.style != style) {
        layout_ = LayOutText(text, style);
        known_ = {text, style, atlas};
    }
    return layout_;
}

void Text::Populate(Mesh& mesh) {
    const TextLayout& layout = GetLayout();
    const Rect area = GetNode().Area();
    const float across = align == TextAlign::Left ? 0 : align == TextAlign::Center ? .5f : 1;
    const float down = place == TextPlace::Top ? 0 : place == TextPlace::Middle ? .5f : 1;
    const float top = area.max.y - (area.Size().y - layout.size.y) * down;
    const Color32 usual = ToColor32(color);
    const vec4 form(glow, 0, 0, 0);
    for (const TextLine& line : layout.lines) {
        const vec2 start(area.min.x + (area.Size().x - line.width) * across, top);
        for (size_t i = line.begin; i < line.end; ++i) {
            const PlacedLetter& letter = layout.letters[i];
            if (letter.glyph->IsEmpty()) continue;
            const Color32 tint = letter.hasColor ? ToColor32(WithAlpha(letter.color, letter.color.a * color.a)) : usual;
            const vec2 pen = start + letter.pen;
            const Rect &at = letter.glyph->area, &from = letter.glyph->texture;
            auto corner = [&](float x, float y) {
                const vec2 t(x, y), position = pen + glm::mix(at.min, at.max, t) * letter.size;
                return Vertex{vec3(position, 0), tint, vec4(glm::mix(from.min, from.max, t), 0, 0), {}, form};
            };
            mesh.AddQuad(corner(0, 0), corner(0, 1), corner(1, 1), corner(1, 0));
        }
    }
    ColorAlong(mesh, {{area.min.x, top - layout.size.y}, {area.max.x, top}}, colors, false);
}

}  // namespace engine
