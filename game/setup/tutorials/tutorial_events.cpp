#include "game/setup/tutorials/tutorial_events.h"

#include "engine/animation/tween.h"
#include "engine/graphics/camera.h"
#include "engine/ui/canvas.h"
#include "engine/ui/text.h"
#include "game/bodypose/motion_detectors.h"
#include "game/core/collections.h"
#include "game/gameplay/control_managers.h"
#include "game/gameplay/game_stats.h"
#include "game/gameplay/note_spawner.h"
#include "game/gameplay/player_camera.h"
#include "game/gameplay/toggle_state.h"
#include "game/gameplay/touch_bar.h"
#include "game/gameplay/wheel.h"

namespace Durazi {

using engine::CanvasGroup;
using engine::Ref;

// Whether a type is the one that switches on, of two.
template <class Type>
static bool IsFirst(Type type, Type first, Type second) {
    if (type != first && type != second)
        throw std::out_of_range("a tutorial event has no type " + std::to_string(int(type)));
    return type == first;
}

// ---- on the canvas

static void FadeIn(CanvasGroup& group, float duration) {
    engine::KillTweens(group);
    group.GetNode().SetActive(true);
    group.alpha = 0;
    engine::TweenTo(group, group.alpha, 1, duration);
}
static void FadeOut(CanvasGroup& group, float duration) {
    engine::KillTweens(group);
    engine::Animate(group, duration, [&group, from = group.alpha](float part) {
        group.alpha = from * (1 - part);
        if (part == 1) group.GetNode().SetActive(false);
    });
}

void TextFadeInTutorialEvent::Happen() const {
    tmpText->text = text;
    FadeIn(*sectionCanvasGroup, duration);
}
void TextFadeOutTutorialEvent::Happen() const {
    FadeOut(*sectionCanvasGroup, duration);
}
void CanvasGroupTutorialEvent::Happen() const {
    (IsFirst(type, EventType::FadeIn, EventType::FadeOut) ? FadeIn : FadeOut)(*canvasGroup,
                                                                              TutorialEvent::defaultAnimationDuration);
}

// ---- what the player can do

void ToggleStateTutorialEvent::Happen() const {
    for (auto& state : toggleStates) switch (type) {
            case EventType::TurnToAlwaysOn:
            case EventType::TurnToNotAlwaysOn:
                state->SetAlwaysOn(type == EventType::TurnToAlwaysOn);
                break;
            default:
                state->SetAlwaysOff(IsFirst(type, EventType::TurnToAlwaysOff, EventType::TurnToNotAlwaysOff));
        }
}
void TouchBarTutorialEvent::Happen() const {
    for (auto& bar : touchBars)
        bar->SetAlwaysActivated(IsFirst(type, EventType::TurnToAlwaysOn, EventType::TurnToNotAlwaysOn));
}
void CrazyMotionDetectorAutoEvent::Happen() const {
    detector->triggerAutoEvent = IsFirst(type, EventType::TurnOnAuto, EventType::TurnOffAuto);
}
void AutoHitsEvent::Happen() const {
    for (auto& spawner : spawners) spawner->SetTempAutoHit(isOn);
}

// ---- voices and figures

void HitMissVoiceOverTutorialEvent::Happen() const {
    const auto hits = std::ranges::count_if(gameStatsController->GetLatestEvents(sampleNumber),
                                            [](const NoteEvent& event) { return event.grade != NoteGrade::None; });
    const auto& clips = hits < hitCountThresholdForGoodFeedback ? badClips : goodClips;
    if (!clips.empty()) audioSource->PlayOnce(ListExtension::RandomlyPickOne(clips));
}
void CharacterEvent::Happen() const {
    gameCharacterController->SetManualToggle(IsFirst(type, EventType::TurnOn, EventType::TurnOff));
}

// ---- the wheel

void WheelOverrideTutorialEvent::Happen() const {
    wheelController->SetUseOverrideAngle(useOverride);
}
void WheelAngleTutorialEvent::Happen() const {
    wheelController->SetOverrideAngle180(startAngle180);
    if (duration == 0) return;
    engine::Animate(
        *wheelController, duration,
        [wheel = wheelController, from = startAngle180, to = endAngle180](float part) {
            wheel->SetOverrideAngle180(glm::mix(from, to, part));
        },
        easing);
}

// ---- the stage. A tween without time changes its value at once

void SlashCameraTutorialEvent::Happen() const {
    if (isLocked)
        playerCameraController->LockCameraFixedOffset(lockOffset);
    else
        playerCameraController->StartPlayerCameraConnection();
}
void CameraFovEvent::Happen() const {
    engine::TweenTo(*camera, camera->fieldOfView, fov, duration);
}
void CameraOrthoSizeEvent::Happen() const {
    engine::TweenTo(*camera, camera->orthographicSize, orthoSize, duration);
}
void PositionChangeEvent::Happen() const {
    if (fromPosition && duration != 0) obj->position = *fromPosition;
    engine::TweenTo(*obj, obj->position, position, duration);
}
void ScaleChangeEvent::Happen() const {
    engine::TweenTo(*obj, obj->scale, scale, duration);
}
void RefFramePositionChangeEvent::Happen() const {
    const float depth = duration == 0 ? rectTransform->position.z : position.z;
    engine::TweenTo(*rectTransform, rectTransform->position, {position.x, position.y, depth}, duration);
}

}  // namespace Durazi
