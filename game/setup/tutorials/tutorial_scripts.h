// Turn the timeline of a tutorial into its events.
#pragma once
#include "game/setup/tutorials/tutorial_controller.h"

namespace Durazi {

// What designers write of a tutorial. All times are seconds of its song.
class TutorialTimeline final : public engine::Object {
public:
    // The teacher plays while the player watches.
    struct Session {
        float start = 0, end = 0;
        float entry = 0;                          // when the teacher comes; 0: at the start
        bool skipCharacterExitAnimation = false;  // the player's own figure isn't there yet
        void Fields(engine::FieldList& f) { FIELDS(f, start, end, entry, skipCharacterExitAnimation); }
    };
    enum class TextType { Instruction, Center, BigCenter };  // where it is shown
    struct ShownText {
        float from = 0, to = 0;
        std::string key;
        TextType type = TextType::Center;
        float fade = TutorialEvent::defaultAnimationDuration;
        void Fields(engine::FieldList& f) { FIELDS(f, from, to, key, type, fade); }
    };
    struct Move {
        float time = 0;
        std::string trigger;
        void Fields(engine::FieldList& f) { FIELDS(f, time, trigger); }
    };
    struct Wheel {  // turns by itself
        struct Turn {
            float time = 0, from = 0, to = 0;  // degrees
            void Fields(engine::FieldList& f) { FIELDS(f, time, from, to); }
        };
        float start = 0, end = 0;
        std::vector<Turn> turns;
        void Fields(engine::FieldList& f) { FIELDS(f, start, end, turns); }
    };
    struct ExtraArms {
        float start = 0, end = 0;
        std::vector<Move> moves;
        void Fields(engine::FieldList& f) { FIELDS(f, start, end, moves); }
    };
    std::vector<Session> sessions;
    std::vector<ShownText> texts;
    engine::vec2 centerTextPlace{0};  // lower when the teacher would stand behind them
    std::vector<Move> teacherMoves;
    std::vector<Wheel> wheels;           // of the hand-target mode
    std::vector<engine::vec2> darkness;  // of the lane mode, beside that of the sessions: from, to
    std::vector<ExtraArms> extraArms;
    void Fields(engine::FieldList&) override;
};

class TutorialScript {
public:
    virtual ~TutorialScript() = default;
    InMusicTutorialEvents CreateInMusicEvents();  // in no order

protected:
    struct Places {  // in their parents
        engine::vec3 teacherInScreen, teacherOffScreen, avatarContainerOffScreen;
    };
    static constexpr float collaborationStart = 122.6f, collaborationEnd = 175;

    TutorialScript(GameTutorialController& controller, engine::Asset<TutorialTimeline> timeline, const Places& places)
        : timeline_(std::move(timeline)), controller_(controller), places_(places) {}

    template <class Event>
    void Add(float time, Event event) {
        events_.push_back(std::make_unique<InMusicTutorialEventOf<Event>>(time, std::move(event)));
    }
    virtual void Write();
    virtual void AddTeacherSession(const TutorialTimeline::Session& session);
    // In the last part of the seasonal songs the teacher stays, and hits notes of their own beside the player's.
    void AddCollaborator(engine::vec3 place, engine::vec3 from);

    const engine::Asset<TutorialTimeline> timeline_;

private:
    void AddTexts();
    void AddExtraArms(const TutorialTimeline::ExtraArms& arms);
    void AddTeacherEntry(float time, engine::vec3 place, engine::vec3 from);
    void AddAutoHits(float start, float end, const std::vector<TargetGenerationCore*>& spawners);

    GameTutorialController& controller_;
    const Places places_;
    InMusicTutorialEvents events_;
};

// ---- the hand-target mode

class CatchTutorialScript : public TutorialScript {
public:
    CatchTutorialScript(Catch2TutorialController& controller, engine::Asset<TutorialTimeline> timeline);

protected:
    void Write() override;
    Catch2TutorialController& controller_;
};

class CatchTutorialScriptAF2023 final : public CatchTutorialScript {
public:
    static constexpr float backgroundCameraCollabModeFOV = 63, avatarCameraCollabModeFOV = 5.6f,
                           handBallCameraCollabModeFOV = 5.6f;
    using CatchTutorialScript::CatchTutorialScript;

private:
    void Write() override;
};

// ---- the lane mode

class SlashTutorialScript : public TutorialScript {
public:
    SlashTutorialScript(Slash2TutorialController& controller, engine::Asset<TutorialTimeline> timeline);

protected:
    void Write() override;
    void AddTeacherSession(const TutorialTimeline::Session& session) override;
    Slash2TutorialController& controller_;

private:
    void AddDarkness(float start, float end);
};

class SlashTutorialScriptAF2023 final : public SlashTutorialScript {
public:
    static constexpr float mainCameraCollabModeFOV = 71.5f, avatarCameraCollabModeFOV = 23.4f,
                           handBallCameraCollabModeFOV = 23.4f;
    using SlashTutorialScript::SlashTutorialScript;

private:
    void Write() override;
};

}  // namespace Durazi
