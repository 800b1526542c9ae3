// Effects of a play on buttons of their own, also many of them at once.
#pragma once
#include "engine/objects/scene.h"

namespace engine {
class Button;
class Text;
}  // namespace engine

namespace Durazi {

class Face;
class GameCelebrationPlayer;
class GameEffectController;
class SetupReadyEffectController;
class SingleEffectPlayer;

class SetupEffectTesting final : public engine::Component {
public:
    engine::Ref<SetupReadyEffectController> setupReadyEffectController;
    engine::Ref<engine::Button> button;
    void Fields(engine::FieldList&) override;
    void OnStart() override;
};

class EndGameEffectTesting final : public engine::Component {
public:
    engine::Ref<engine::Button> startButton;
    engine::Ref<GameCelebrationPlayer> celebrationPlayer;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
};

// Plays one effect again and again, to see what it costs. It has a button for each.
class EffectPerformanceTesting final : public engine::Component {
public:
    bool autoStart = false;
    int autoStartEffectIndex = 0;
    engine::Asset<Face> triggerButtonTemplate;  // with a button
    engine::Ref<engine::Node> triggerButtonsContainer;
    engine::Ref<engine::Button> stopButton;
    engine::Ref<engine::Text> debugText;
    engine::Ref<GameEffectController> gameEffectController;
    int triggerNumber = 0;      // how often; 0: until it is stopped
    float triggerInterval = 1;  // seconds
    std::vector<engine::Ref<SingleEffectPlayer>> effectPlayers;

    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnStart() override;

    engine::Task<> Trigger(engine::Ref<SingleEffectPlayer> effectPlayer);  // nothing, while one is played
    void TriggerOnce(SingleEffectPlayer& effectPlayer);
    void Stop();

private:
    void RefreshText();
    bool isTriggering_ = false;
    int triggerCount_ = 0;
    uint32_t run_ = 0;  // a run that was stopped may still wait while the next one goes on
};

// A key moves an object aside, from where it comes back.
class TweenTestManager final : public engine::Component {
public:
    engine::Ref<engine::Node> testObject;
    void Fields(engine::FieldList&) override;
    void OnUpdate() override;
};

}  // namespace Durazi
