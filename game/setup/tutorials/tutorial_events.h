// What happens at the moments of a tutorial's song: texts come and go, the teacher moves, notes hit themselves. An
// event starts what it does and returns at once.
#pragma once
#include "engine/animation/animator.h"
#include "engine/animation/easing.h"
#include "engine/sound/sound_source.h"
#include "game/gameplay/catch_spawner_locations.h"

namespace engine {
class Camera;
class CanvasGroup;
class Text;
}  // namespace engine
namespace Lumora {
class CrazyMotionDetector;
}

namespace Durazi {

class GameStatsController;
class PlayerCameraController;
class PlayerCharacter;
class TargetGenerationCore;
class ToggleState;
class TouchBar;
class WheelController;

struct TutorialEvent {
    static constexpr float defaultAnimationDuration = 0.5f;  // seconds
    virtual ~TutorialEvent() = default;
};

class InMusicTutorialEvent : public TutorialEvent {
public:
    explicit InMusicTutorialEvent(float happenTimestamp) : happenTimestamp_(happenTimestamp) {}
    float HappenTimestamp() const { return happenTimestamp_; }  // seconds of the song, as it is heard
    virtual void Happen() {}
    virtual bool IsNeededLate() const { return false; }  // also when its moment has long passed

private:
    float happenTimestamp_;
};
using InMusicTutorialEvents = std::vector<std::unique_ptr<InMusicTutorialEvent>>;

// An event that does one thing with values that it was given: `Values` is a struct with a Happen() of its own.
template <class Values>
class InMusicTutorialEventOf final : public InMusicTutorialEvent {
public:
    InMusicTutorialEventOf(float happenTimestamp, Values values)
        : InMusicTutorialEvent(happenTimestamp), values_(std::move(values)) {}
    void Happen() override { values_.Happen(); }
    bool IsNeededLate() const override {
        return requires { Values::isNeededLate; };
    }
    const Values& Get() const { return values_; }

private:
    Values values_;
};

// ---- on the canvas. Whatever fades a group ends the fade before it, so a text that has gone never hides the next one

struct TextFadeInTutorialEvent {
    std::string text;
    engine::Ref<engine::Text> tmpText;
    engine::Ref<engine::CanvasGroup> sectionCanvasGroup;
    float duration = TutorialEvent::defaultAnimationDuration;
    void Happen() const;
};
struct TextFadeOutTutorialEvent {
    static constexpr bool isNeededLate = true;  // or the text would stay
    engine::Ref<engine::CanvasGroup> sectionCanvasGroup;
    float duration = TutorialEvent::defaultAnimationDuration;
    void Happen() const;
};
struct CanvasGroupTutorialEvent {
    enum class EventType { FadeIn, FadeOut };
    EventType type;
    engine::Ref<engine::CanvasGroup> canvasGroup;
    void Happen() const;
};

// ---- what the player can do

struct ToggleStateTutorialEvent {
    enum class EventType { TurnToAlwaysOn, TurnToNotAlwaysOn, TurnToAlwaysOff, TurnToNotAlwaysOff };
    EventType type;
    std::vector<engine::Ref<ToggleState>> toggleStates;
    void Happen() const;
};
struct TouchBarTutorialEvent {
    enum class EventType { TurnToAlwaysOn, TurnToNotAlwaysOn };
    EventType type;
    std::vector<engine::Ref<TouchBar>> touchBars;
    void Happen() const;
};
struct CrazyMotionDetectorAutoEvent {
    enum class EventType { TurnOnAuto, TurnOffAuto };
    EventType type;
    engine::Ref<Lumora::CrazyMotionDetector> detector;
    void Happen() const;
};
struct AutoHitsEvent {
    std::vector<engine::Ref<TargetGenerationCore>> spawners;
    bool isOn;
    void Happen() const;
};

// ---- voices

struct VoiceOverTutorialEvent {
    engine::Ref<engine::SoundSource> audioSource;
    engine::Asset<engine::Clip> clip;
    void Happen() const { audioSource->PlayOnce(clip); }
};
struct HitMissVoiceOverTutorialEvent {  // praises who has hit enough of the latest notes
    engine::Ref<engine::SoundSource> audioSource;
    engine::Ref<GameStatsController> gameStatsController;
    std::vector<engine::Asset<engine::Clip>> goodClips, badClips;
    int sampleNumber, hitCountThresholdForGoodFeedback;
    void Happen() const;
};

// ---- figures

struct CharacterEvent {
    enum class EventType { TurnOn, TurnOff };
    EventType type;
    engine::Ref<PlayerCharacter> gameCharacterController;
    void Happen() const;
};
template <class Animator = engine::Animator>
struct AnimationTutorialEvent {
    engine::Ref<Animator> animator;
    std::string triggerName;
    void Happen() const { animator->SetTrigger(triggerName); }
};

// ---- the wheel. It shows these angles in place of the hands' while it is overridden

struct WheelOverrideTutorialEvent {
    engine::Ref<WheelController> wheelController;
    bool useOverride;
    void Happen() const;
};
struct WheelAngleTutorialEvent {
    float duration;
    engine::Ref<WheelController> wheelController;
    float startAngle180, endAngle180;  // degrees
    engine::Easing easing = engine::Easing::Linear;
    void Happen() const;
};

// ---- the stage

struct SlashCameraTutorialEvent {
    engine::Ref<PlayerCameraController> playerCameraController;
    bool isLocked;
    engine::vec3 lockOffset{0};
    void Happen() const;
};
struct CameraFovEvent {
    engine::Ref<engine::Camera> camera;
    float fov, duration;
    void Happen() const;
};
struct CameraOrthoSizeEvent {
    engine::Ref<engine::Camera> camera;
    float orthoSize, duration;
    void Happen() const;
};
struct ActivateEvent {
    engine::Ref<engine::Node> gameObject;
    bool isActive;
    void Happen() const { gameObject->SetActive(isActive); }
};
struct PositionChangeEvent {
    engine::Ref<engine::Node> obj;
    engine::vec3 position;
    float duration;
    std::optional<engine::vec3> fromPosition = {};  // counts only when it takes time
    void Happen() const;
};
struct ScaleChangeEvent {
    engine::Ref<engine::Node> obj;
    engine::vec3 scale;
    float duration;
    void Happen() const;
};
struct CatchArrangementChangeEvent {
    engine::Ref<CatchSpawnerLocationManager> locationManager;
    CatchSpawnerLocationManager::Mode mode;
    void Happen() const { locationManager->SetMode(mode); }
};
struct RefFramePositionChangeEvent {
    engine::Ref<engine::Node> rectTransform;
    engine::vec3 position;  // its depth counts only when it takes time
    float duration;
    void Happen() const;
};

}  // namespace Durazi
