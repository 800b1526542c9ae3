// Lights around a reward that waits to be claimed: they grow when they are wanted and shrink away.
#pragma once
#include "engine/objects/scene.h"

namespace Durazi {

class ShrinkableParticles : public engine::Component {
public:
    static constexpr float shrinkDuration = .3f;  // seconds, for growing too
    void Fields(engine::FieldList&) override {}

    engine::Task<> Expand();
    engine::Task<> Shrink();  // hides them at its end

protected:
    virtual float FullScale() const { return 1; }
};

// These are as large as what they surround.
class RewardUnlockedParticles final : public ShrinkableParticles {
public:
    float containerScale = .5f;  // full scale for each unit of the container's width
    void Fields(engine::FieldList&) override;
    void SetContainerWidth(float width);  // takes effect at once

private:
    float FullScale() const override { return particleScale_; }
    float particleScale_ = 0;
};

// Long rows of rewards share a few of them.
class RewardUnlockedParticlesPool final : public engine::Component {
public:
    engine::Asset<RewardUnlockedParticles> particlesTemplate;
    void Fields(engine::FieldList&) override;

    RewardUnlockedParticles& Retain(engine::Node& container);  // the one that was released last, or a new one
    void Release(RewardUnlockedParticles& particles);          // the caller hides its container

private:
    std::vector<engine::Ref<RewardUnlockedParticles>> pool_;
};

}  // namespace Durazi
