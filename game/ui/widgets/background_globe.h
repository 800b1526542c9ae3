// The world behind the menus: a globe of diamonds, and the camera that flies around it. Places are a latitude and a
// longitude, in degrees.
#pragma once
#include "engine/graphics/renderer.h"

namespace Durazi {

using namespace engine;

// Rows of small diamonds on the ground of one slice.
class GlobeDiamonds final : public Renderer {
public:
    float radius = 10, span = 30;  // metres, degrees
    vec2 latitudes{4, 52};         // from where to where
    float step = 1.875f;           // degrees from one to the next
    float size = .064f;            // metres
    void Fields(FieldList&) override;
    void OnCreate() override;
    void Draw(DrawList&) override;

private:
    Mesh mesh_;
};

// A part of a globe that comes and goes softly: particles, and the light around them.
class BackgroundGlobeParticleSystem : public Component {
public:
    void OnCreate() override;  // unseen
    void Kill();               // particles in the air end their way
    void Revive();

private:
    std::vector<Renderer*> Lights() const;
    void Fade(float alpha);
};

class BackgroundGlobeSlice final : public BackgroundGlobeParticleSystem {
public:
    float span = 30, offset = 0;
    void Fields(FieldList&) override;
};

// A ring of slices, of which only those around the current longitude exist. One that is left behind goes to the other
// end.
class BackgroundGlobe final : public Component {
public:
    struct SliceEntry {
        int sliceIndex;
        Ref<BackgroundGlobeSlice> sliceInstance;
    };
    class Preset {  // a look of the globe
    public:
        Asset<BackgroundGlobeSlice> sliceTemplate;
        Asset<BackgroundGlobeParticleSystem> environmentTemplate;
        float zombieTime = 2;  // seconds that it stays after its end
        void Fields(FieldList& f) { FIELDS(f, sliceTemplate, environmentTemplate, zombieTime); }

    private:
        friend class BackgroundGlobe;
        std::vector<SliceEntry> activeSlices_;  // in order
        Ref<BackgroundGlobeParticleSystem> activeEnvironment_;
        int version_ = 0;
    };
    std::vector<Preset> presets;
    int presetIndex = -1;    // none
    int numExtraSlices = 2;  // on each side of the middle one
    float longitude = 0;
    void Fields(FieldList&) override;
    void OnStart() override;

    void SetPresetIndex(int);
    void SetLongitude(float);
    std::vector<SliceEntry> Slices() const;  // of the preset

private:
    void Activate(Preset&);
    void Ensure(Preset&);
    Task<> Deactivate(size_t preset);

    bool started_ = false;
};

class LatLongCamera final : public Component {
public:
    float latitude = 0, longitude = 0, radius = 10;
    Ref<Node> latitudeRotator, longitudeRotator, cameraPositioner;  // the last one carries the camera
    void Fields(FieldList&) override;
    void OnCreate() override;

    vec2 LatLongDegrees() const { return {latitude, longitude}; }
    void SetLatLongDegrees(vec2);
    void SetRadius(float);
};

// Lets something else move a place, from where that stands: a wheel of songs, a road. It follows one thing at a time.
class LatLongTracker {
public:
    explicit LatLongTracker(Property<vec2>& latLong) : latLongProperty_(latLong) {}  // which must outlive it

    LatLongTracker& BindFrom(Stream<vec2> deltaLatLong, vec2 initialDelta);
    LatLongTracker& BindFrom(const Property<vec2>& source, vec2 scale = vec2(1));
    void Unbind() { binding_.EndOwned(); }

private:
    Property<vec2>& latLongProperty_;
    Owner binding_;
};

}  // namespace Durazi
