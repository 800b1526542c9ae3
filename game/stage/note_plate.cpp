#include "game/stage/note_plate.h"

template struct engine::Registered<Durazi::NotePlate>;
template struct engine::Registered<Durazi::NoteChevrons>;
template struct engine::Registered<Durazi::HandSide>;
template struct engine::Registered<Durazi::GroundLight>;
template struct engine::Registered<Durazi::NotePattern>;

namespace Durazi {

void NotePlate::Fields(FieldList& f) {
    Renderer::Fields(f);
    FIELDS(f, radius, face, deep, rim);
}

void NotePlate::AddPlate(float size, vec3 offset, float stroke, vec4 upper, vec4 lower) {
    Mesh plate;
    const Rect area{vec2(-size), vec2(size)};
    AddShape(plate, area, {.diamond = true, .radii = vec4(.15f * size), .stroke = stroke}, {});
    ColorAlong(plate, area, {upper, lower});
    for (Vertex& v : plate.vertices) v.position += offset;
    mesh_.Append(plate);
}

void NotePlate::Draw(DrawList& list) {
    static const Material diamond("Diamond");
    mesh_.Clear();
    AddPlate(radius, {0, -.1f * radius, 0}, 0, deep, deep);  // its thickness
    AddPlate(radius, {}, 0, face, deep);
    AddPlate(radius, {}, .065f * radius, rim, rim);
    AddPlate(radius * .8f, {}, .02f * radius, WithAlpha(rim, .6f), WithAlpha(rim, .35f));
    AddItem(list, mesh_, diamond);
}

void NoteChevrons::Fields(FieldList& f) {
    Renderer::Fields(f);
    FIELDS(f, radius);
}

// Two slanted bars that meet at the top. To share the plate's material and its smooth edges, each is a piece of a
// diamond's outline, far from the tips.
void NoteChevrons::AddChevron(float place, float alpha) {
    constexpr float thickness = .085f, stroke = .2f, margin = .2f;  // metres; of that diamond; room for the edges
    const float unit = radius / .7f;
    const vec2 tip(0, place + .17f);
    for (const float side : {-1.f, 1.f}) {
        const vec2 foot(.21f * side, place - .02f);
        auto corner = [&](vec2 edge, float across) {  // 0 at the bar's upper edge, 1 at the lower one
            const vec2 onDiamond = vec2(-.5f, .5f) + vec2(.7071f, -.7071f) * (across * stroke);
            return Vertex{vec3((edge - vec2(0, across * thickness)) * unit, 0),
                          ToColor32({1, 1, 1, alpha}),
                          vec4(0, 0, onDiamond),
                          vec4(0),
                          {1, stroke, 0, 0}};
        };
        mesh_.AddQuad(corner(tip, -margin), corner(foot, -margin), corner(foot, 1 + margin), corner(tip, 1 + margin));
    }
}
void NoteChevrons::Draw(DrawList& list) {
    static const Material diamond("Diamond");
    mesh_.Clear();
    AddChevron(-.19f, .6f);
    AddChevron(.05f, 1);
    AddItem(list, mesh_, diamond);
}

void HandSide::Fields(FieldList& f) {
    FIELDS(f, left, right, Optional(either));
}
void HandSide::OnEnable() {
    const Node* spawner = GetNode().Parent();
    const float x = spawner ? spawner->position.x : 0;
    const Ref<Node>& shown = x > 0 ? right : x < 0 || !either ? left : either;
    for (auto& look : {left, right, either})
        if (look) look->SetActive(look == shown);
}

void GroundLight::Fields(FieldList& f) {
    Renderer::Fields(f);
    FIELDS(f, size);
}
void GroundLight::Draw(DrawList& list) {
    static const Material glow("Glow");
    const vec3 above = GetNode().WorldPosition();
    auto corner = [&](float x, float y) {
        return Vertex{{above.x + x * size.x / 2, .01f, above.z + y * size.y / 2}, {}, {x, y, 0, 0}, {}, {}};
    };
    mesh_.Clear();
    mesh_.AddQuad(corner(-1, -1), corner(-1, 1), corner(1, 1), corner(1, -1));
    const mat4 inWorld(1);
    AddItem(list, mesh_, glow, nullptr, &inWorld);
}

void NotePattern::Fields(FieldList& f) {
    FIELDS(f, left, right, count, first, distance);
}
void NotePattern::OnCreate() {
    constexpr float directions[] = {0, 45, 0, -45, 90, 0, 0, 135};
    int made = 0;
    for (int i = 0; made < count; ++i) {
        const float wide = i % 4 == 1 ? 3.15f : 1.75f, height = i % 3 == 1 ? 2.5f : 1.05f;
        auto add = [&](bool isLeft) {
            NotePlate& note = Instantiate(isLeft ? *left : *right, GetNode());
            note.GetNode().position = {isLeft ? -wide : wide, height, first + float(i) * distance};
            const float direction = directions[i % 8] * (isLeft ? -1.f : 1.f);
            note.GetNode().Child("chevrons")->rotation.z = direction;
            ++made;
        };
        const bool beginsLeft = i % 4 == 0 || i % 4 == 3;
        add(beginsLeft);
        if (i % 3 == 2 && made < count) add(!beginsLeft);
    }
}

}  // namespace Durazi
