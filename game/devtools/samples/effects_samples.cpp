/*
 * Wires buttons to effects, so that each can be played outside of a real game. The setup and end
 * samples start their effect at every press and don't wait for it. The performance sample repeats
 * one effect in a coroutine, which shares a flag, a counter and a run number with its Stop button.
 * The tween sample answers to a key instead.
 */
#include "game/devtools/samples/effects_samples.h"

#include "engine/animation/tween.h"
#include "engine/base/format.h"
#include "engine/input/input.h"
#include "engine/ui/button.h"
#include "engine/ui/text.h"
#include "game/gameplay/celebration.h"
#include "game/gameplay/note_effects.h"
#include "game/setup/setup_ready_effect.h"
#include "game/ui/widgets/face.h"

template struct engine::Registered<Durazi::SetupEffectTesting>;
template struct engine::Registered<Durazi::EndGameEffectTesting>;
template struct engine::Registered<Durazi::EffectPerformanceTesting>;
template struct engine::Registered<Durazi::TweenTestManager>;

namespace Durazi {

void SetupEffectTesting::Fields(engine::FieldList& f) {
    FIELDS(f, setupReadyEffectController, button);
}
void SetupEffectTesting::OnStart() {
    button->clicked.Add(*this, [this] { setupReadyEffectController->Play().Forget(); });
}

void EndGameEffectTesting::Fields(engine::FieldList& f) {
    FIELDS(f, startButton, celebrationPlayer);
}
void EndGameEffectTesting::OnCreate() {
    startButton->clicked.Add(*this, [this] { celebrationPlayer->Play().Forget(); });
}

// ---- one effect again and again

void EffectPerformanceTesting::Fields(engine::FieldList& f) {
    FIELDS(f, autoStart, autoStartEffectIndex, triggerButtonTemplate, triggerButtonsContainer, stopButton, debugText,
           gameEffectController, triggerNumber, triggerInterval, effectPlayers);
}

void EffectPerformanceTesting::OnCreate() {
    for (auto& player : effectPlayers) {
        const Face& button = Instantiate(*triggerButtonTemplate, *triggerButtonsContainer);
        // Makes the copy visible even where the template is kept inactive.
        button.GetNode().SetActive(true);
        button.textLabel->text = player->GetNode().name;
        // The closure holds its own copy of the Ref, as the loop's reference is gone by the time
        // of a press.
        button.GetNode().Get<engine::Button>()->clicked.Add(*this, [this, player] { Trigger(player).Forget(); });
    }
    stopButton->clicked.Add(*this, [this] { Stop(); });
}

void EffectPerformanceTesting::OnStart() {
    // An index outside the list throws, and so does a negative one, which becomes a huge size_t.
    if (autoStart) Trigger(effectPlayers.at(size_t(autoStartEffectIndex))).Forget();
}

engine::Task<> EffectPerformanceTesting::Trigger(engine::Ref<SingleEffectPlayer> effectPlayer) {
    if (isTriggering_) co_return;
    isTriggering_ = true;
    // Tells runs apart. If run 1 is stopped during its wait and run 2 starts, the flag is true
    // again when run 1 wakes; it sees that 1 is not 2 and leaves, without the Stop below that
    // would end run 2.
    const uint32_t run = ++run_;
    // Copied, so a change of triggerNumber counts from the next run on, whereas the interval is
    // read anew in each round.
    const int number = triggerNumber;
    if (number != 0) triggerCount_ = 0;
    while (isTriggering_ && run == run_ && (number == 0 || triggerCount_ < number)) {
        ++triggerCount_;
        RefreshText();
        TriggerOnce(*effectPlayer);
        // The wait also follows the last play: 3 plays at 1 second start at 0, 1 and 2, and the
        // run ends at 3.
        co_await engine::Seconds(triggerInterval);
    }
    if (run == run_) Stop();
}

void EffectPerformanceTesting::TriggerOnce(SingleEffectPlayer& effectPlayer) {
    effectPlayer.Play(gameEffectController);
}

void EffectPerformanceTesting::Stop() {
    // The coroutine notices this only after its wait, but the text is cleared at once, because the
    // flag falls before the refresh.
    isTriggering_ = false;
    RefreshText();
}

void EffectPerformanceTesting::RefreshText() {
    debugText->text = isTriggering_ ? engine::Format("Playing...({0})", triggerCount_) : "";
}

// ---- a tween

void TweenTestManager::Fields(engine::FieldList& f) {
    FIELDS(f, testObject);
}

void TweenTestManager::OnUpdate() {
    if (!engine::Inputs().WentDown(engine::Key::A)) return;
    engine::vec3& position = testObject->position;
    // A copy, taken before the shift, because position refers to the node's own value.
    const engine::vec3 home = position;
    position += engine::vec3(300, 300, 0);
    engine::TweenTo(*testObject, position, home, 1);
}

}  // namespace Durazi
