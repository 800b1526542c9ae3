// Small lights that fly apart from one point in bursts, or rise evenly from an area.
#pragma once
#include "engine/graphics/renderer.h"

namespace engine {

class ParticleSystem final : public Renderer {
public:
    struct Burst {
        float time = 0;  // seconds after Play
        int minCount = 30, maxCount = 30;
        void Fields(FieldList& f) { FIELDS(f, time, minCount, maxCount); }
    };
    std::vector<Burst> bursts;
    float rate = 0;            // particles a second between the bursts, fading in and out
    vec3 area{0};              // they begin anywhere in a box of this size around the node,
    vec3 way{0};               // and go this way; none: to all sides
    bool playOnAwake = false;  // as if it had played for long
    bool followsNode = false;  // what flies moves and turns with the node
    float duration = 0;        // seconds after which the bursts begin again; 0: once
    vec2 lifetime{.3f, .6f}, speed{1, 4}, size{.03f, .1f};  // least and most: seconds, metres per second, metres
    float slowing = 4;                                      // how much of its speed a particle loses in a second
    vec3 gravity{0};                                        // metres per second squared
    vec4 startColor{1};
    std::vector<vec4> colors;  // one by chance, times the start colour

    void Play();  // from the beginning; what still flies goes on
    void Stop() { isPlaying_ = false; }

    void Fields(FieldList&) override;
    void OnStart() override;
    void OnUpdate() override;
    void Draw(DrawList&) override;

private:
    struct Particle {
        vec3 origin, velocity;  // in the world, or in the node's space when it follows that
        double begins;
        float lifetime, size;
        vec4 color;
    };
    void Emit(double begins);

    std::vector<Particle> particles_;
    Mesh mesh_;
    double playedSince_ = 0;  // seconds of the loop
    size_t nextBurst_ = 0;
    double due_ = 0;  // particles that `rate` has asked for
    bool isPlaying_ = false;
};

}  // namespace engine
