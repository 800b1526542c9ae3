// What flies, falls and opens on a canvas: paper, sparks and rings, all of them rounded diamonds. They are graphics, so
// they lie in the order of the tree, fade with their group and move with what they are on.
#pragma once
#include "engine/ui/graphic.h"

namespace engine {

class CanvasParticles final : public Graphic {
public:
    enum class Form { Paper, Spark, Ring };
    Form form = Form::Paper;
    int count = 0;                           // at once, anywhere in the node's rectangle
    float rate = 0, duration = 0;            // after that so many a second, for so long
    vec2 lifetime{1, 2}, speed{0}, size{6};  // least and most: seconds, units a second, units
    vec2 angle{0, 360};                      // degrees, from the right over the top
    float slowing = 2;                       // how much of its speed a particle loses in a second
    vec2 gravity{0};                         // units per second squared
    float flutter = 0;                       // units that paper swings to the sides
    bool gathers = false;                    // they fly to the middle instead of away from it
    bool playOnAwake = false;                // whenever they are shown
    std::vector<vec4> colors;                // one by chance; a ring has them all, from left to right

    void Play();
    void Fields(FieldList&) override;
    void OnCreate() override { raycastTarget = false; }
    void OnEnable() override {
        if (playOnAwake) Play();
    }
    void OnUpdate() override;
    void Populate(Mesh&) override;
    const Material& UsualMaterial() const override;

private:
    struct Particle {
        vec2 from, velocity;  // in the node's own space
        double begins;
        float lifetime, size, turn, tumbles, phase;  // radians, radians a second
        vec4 color;
    };
    vec2 PlaceOf(const Particle& particle, float age) const;
    void AddPaper(Mesh&, const Particle& particle, float age) const;
    void AddSpark(Mesh&, const Particle& particle, float age) const;
    void AddRing(Mesh&, const Particle& particle, float age) const;

    std::vector<Particle> particles_;
    std::optional<double> playedSince_;
    int shown_ = 0;
};

}  // namespace engine
