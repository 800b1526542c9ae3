// What a note tests when it is judged: how far the player does what its lane wants.
#pragma once
#include <string>
#include <vector>

#include "engine/graphics/renderer.h"

namespace Durazi {

class ToggleStateCore : public engine::Component {
public:
    virtual void Consume() = 0;  // the note that was hit uses it up
    virtual float Progress() const = 0;
    // Compared in double: as a 32-bit number the bound would be 1, and nothing would ever be full.
    bool IsFullProgress() const { return double(Progress()) > 0.999999999; }
};

class ToggleState : public ToggleStateCore {
public:
    bool consumable = true;

    void SetProgress(float newProgress) { progress_ = newProgress; }
    void SetAlwaysOn(bool on) { Override(on, 1); }  // hides the progress until it is taken back
    void SetAlwaysOff(bool off) { Override(off, 0); }

    void Consume() override {
        if (consumable) progress_ = 0;
    }
    float Progress() const override { return useOverride_ ? overrideProgress_ : progress_; }
    void Fields(engine::FieldList&) override;

private:
    void Override(bool on, float progress) {
        useOverride_ = on;
        if (on) overrideProgress_ = progress;
    }
    float progress_ = 0, overrideProgress_ = 0;
    bool useOverride_ = false;
};

class ToggleStateHub : public ToggleStateCore {
public:
    enum class Mode {
        Min,                // all at once; a hit consumes all
        Max,                // any; a hit consumes nothing
        ValueAndConditions  // the first one, while all others are full; a hit consumes the first one
    };
    std::vector<engine::Ref<ToggleStateCore>> inputStates;
    Mode mode = Mode::Max;

    void Consume() override;
    float Progress() const override;
    void Fields(engine::FieldList&) override;

    static ToggleStateHub& CreateHub(const std::string& name, engine::Ref<ToggleStateCore> state1,
                                     engine::Ref<ToggleStateCore> state2, Mode mode, engine::Node& parent);
};

// Full when so many neighbours are: places of a ring that a hand has just passed. The last one lies beside the first.
class CircleToggleState final : public ToggleStateHub {
public:
    int neighbours = 5;

    float Progress() const override;
    void Fields(engine::FieldList&) override;
};

// For developers: a sprite that is red while the state beside it is full.
class ToggleStateVisualizer final : public engine::Component {
public:
    void OnStart() override;
    void OnUpdate() override;

private:
    engine::Ref<engine::SpriteRenderer> spriteRenderer_;
    engine::Ref<ToggleStateCore> toggleStateCore_;
};

}  // namespace Durazi
