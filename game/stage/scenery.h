// The stage of the night: a sky and a floor in one light, towers in the haze, and the spectrum as walls of light.
#pragma once
#include "engine/graphics/renderer.h"

namespace Durazi {

using namespace engine;

// The colours that sky, floor and haze share: one file for each time of the night.
class Mood : public Object {
public:
    void Fields(FieldList&) override;
    vec3 SkyAt(vec3 direction) const;  // seen from the stage; z is straight ahead

    vec4 haze{1}, night{1}, zenith{1};  // of the sky, from the horizon upwards
    vec4 sun{1}, sunCore{1}, halo{1};   // the light straight ahead, from its middle outwards: core, sun, halo
    vec4 ground{1}, lane{1};
};

class Sky : public Renderer {  // its node is where it is seen from
public:
    void Fields(FieldList&) override;
    void OnCreate() override;
    void Draw(DrawList&) override;
    Asset<Mood> mood;

private:
    Mesh mesh_;
};

// Dark, a little transparent, with the light of the sky upon it.
class Floor : public Renderer {
public:
    void Fields(FieldList&) override;
    void OnCreate() override;
    void Draw(DrawList&) override;
    Asset<Mood> mood;
    float laneWidth = 8;

private:
    Mesh mesh_;
};

class Skyline : public Renderer {
public:
    void Fields(FieldList&) override;
    void OnCreate() override;
    void Draw(DrawList&) override;
    int towers = 64;
    std::vector<vec4> colors;

private:
    Mesh mesh_;
};

// Bars on both sides of the lane. Until somebody sets their heights they move by themselves.
class SpectrumWalls : public Renderer {
public:
    void Fields(FieldList&) override;
    void Draw(DrawList&) override;
    int bars = 60;  // on each side
    vec4 left{1}, right{1}, foot{1};
    std::vector<float> levels;  // 0 to 1, from near to far

private:
    float LevelOf(int bar, bool isRight) const;
    Mesh bars_, lights_;
};

}  // namespace Durazi
