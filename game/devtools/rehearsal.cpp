#include "game/devtools/rehearsal.h"

#include <sstream>

#include "engine/animation/feedback.h"
#include "engine/async/catch_up.h"
#include "engine/sound/clip.h"
#include "game/bodypose/motion_detectors.h"
#include "game/gameplay/control_managers.h"
#include "game/gameplay/game_engine_manager.h"
#include "game/gameplay/game_life_cycle.h"
#include "game/gameplay/game_time.h"
#include "game/gameplay/note_spawner.h"
#include "game/gameplay/toggle_state_manager.h"
#include "game/setup/game_setup_controller.h"
#include "game/setup/setup_ready_effect.h"
#include "game/shell/scene_transition_controller.h"
#include "game/shell/scene_transition_data_passer.h"
#include "game/tracking/global_options.h"

namespace Durazi {

std::vector<RehearsalStep> RehearsalStep::ReadScript(std::string_view text) {
    static const std::map<std::string, size_t> valueCounts = {{"lane", 2},  {"shake", 1}, {"calories", 1},
                                                              {"pause", 1}, {"retry", 0}, {"leave", 0}};
    std::vector<RehearsalStep> script;
    std::istringstream lines{std::string(text)};
    std::string line;
    for (int number = 1; std::getline(lines, line); ++number) {
        std::istringstream words(line.substr(0, line.find('#')));
        RehearsalStep step;
        if (words >> std::ws; words.eof()) continue;
        words >> step.time >> std::ws;
        if (std::isdigit(words.peek())) {
            words >> step.player;
            --step.player;
        }
        words >> step.what;
        for (double value; words >> value;) step.values.push_back(value);
        const auto known = valueCounts.find(step.what);
        if (known == valueCounts.end() || known->second != step.values.size() || !words.eof())
            throw std::runtime_error(engine::Format("line {0} of the script is wrong: {1}", number, line));
        script.push_back(std::move(step));
    }
    std::ranges::stable_sort(script, {}, &RehearsalStep::time);
    return script;
}

engine::Asset<MusicInfo> SilentSong(const MusicInfo& song, double seconds) {
    auto clip = std::make_shared<engine::Clip>();
    clip->samples.resize(size_t(seconds * engine::Clip::rate) * 2);
    auto silent = std::make_shared<LocalMusicInfo>();
    silent->localAudioClip = std::move(clip);
    silent->id = song.id;
    silent->specialTag = song.specialTag;
    for (auto& chart : song.beatmapInfos) silent->beatmapInfos.push_back(std::make_unique<BeatmapInfo>(*chart));
    return silent;
}

Rehearsal::Rehearsal(engine::FrameLoop& loop, engine::World& world, GameplayConfig config,
                     const std::filesystem::path& film)
    // Without a film nobody stands in front of a camera.
    : cameraWasOff_(std::exchange(Lumora::GlobalOptions::Shared().processExternalDetection, film.empty())),
      loop_(loop) {
    const auto scene = engine::Content().Load<engine::Node>(config.gameModeInfo->gameScene.name);
    const auto loaded = world.Load(scene);
    loop.Run(0);
    SceneTransitionDataPasser::Instance()->gameplayConfig = std::move(config);
    const engine::Node& play = *loaded.Result();
    engines_ = play.GetInTree<GameEngineManager>().at(0);
    time_ = play.GetInTree<GameTimeController>().at(0);
    setup_ = play.GetInTree<GameSetupControllerV3>().at(0);
    setup_->SkipAllPages();
    setup_->setupReadyEffectController->animationDuration = 0;
    for (auto* presenter : setup_->GetNode().GetInTree<ItemPresenter>(true)) presenter->disableFeedbacks = true;
    auto& uncover = *play.GetInTree<SceneTransitionController>().at(0)->hideCoverAnimator;
    uncover.Play({.animate = false}).Forget();
    uncover.steps.clear();
    auto& lifeCycle = *play.GetInTree<GameLifeCycleController>().at(0);
    lifeCycle.GameEnded.Add(lifeCycle, [this](const std::shared_ptr<EndGameInfo>& info) {
        result_ = info;
        ++ends_;
    });
    if (!film.empty()) people_.emplace(film).StepBefore(*play.GetInTree<Lumora::CvDetectionManager>().at(0));
}

Rehearsal::~Rehearsal() {
    Lumora::GlobalOptions::Shared().processExternalDetection = cameraWasOff_;
}

void Rehearsal::RunWithFilm(double frameSeconds) {
    constexpr int picturesPerSecond = 30;  // of most films
    const int steps = std::max(1, int(std::ceil(frameSeconds * picturesPerSecond)));
    for (int i = 0; i < steps; ++i) {
        if (const double heard = time_->CurrentMusicHeardPlaybackTime(); heard > 0) people_->Seek(heard);
        people_->LetPass(frameSeconds / steps);
        loop_.Run(frameSeconds / steps);
    }
}

void Rehearsal::Run(double frameSeconds) {
    if (people_)
        RunWithFilm(frameSeconds);
    else
        engine::CatchUp(frameSeconds);
    if (result_) return;
    if (setup_->GetSetupState() == GameSetupState::PausePage) {
        if (resumeAt_ && loop_.Time() >= *resumeAt_) {
            resumeAt_.reset();
            setup_->Resume();
        }
        return;
    }
    while (nextStep_ < script.size() && time_->CurrentMusicHeardPlaybackTime() >= script[nextStep_].time)
        Do(script[nextStep_++]);
}

// Whatever judges the lane's notes, without asking the player's body.
static void FillState(ToggleStateCore& state, bool full) {
    if (auto* hub = dynamic_cast<ToggleStateHub*>(&state))
        for (auto& input : hub->inputStates) FillState(*input, full);
    else if (auto* single = dynamic_cast<ToggleState*>(&state))
        full ? single->SetAlwaysOn(true) : single->SetAlwaysOff(true);
}
static void FillLane(OnePlayerGameEngine& player, int lane, bool full) {
    for (auto& spawner : player.spawners)
        if (spawner->laneIndex == lane)
            for (auto& note : spawner->Notes())
                if (auto state = player.toggleStateManager->GetToggleState(*note)) FillState(*state, full);
}

void Rehearsal::Do(const RehearsalStep& step) {
    auto& players = engines_->AllGameEngines();
    if (size_t(step.player) >= players.size())
        throw std::runtime_error(engine::Format("the script needs a player {0}", step.player + 1));
    auto& player = *players[size_t(step.player)];
    if (step.what == "lane")
        FillLane(player, int(step.values[0]), step.values[1] > 0);
    else if (step.what == "shake")
        player.GetPlayerGameControlManager().mainCrazyMotionDetector->captureDetection.Raise(
            {float(step.values[0]), float(step.values[0]), 1, 1});
    else if (step.what == "calories")
        player.gameStatsController->extraCaloriesForDebugging = float(step.values[0]);
    else if (step.what == "retry")
        setup_->Retry();
    else if (step.what == "leave")
        setup_->Close();
    else {
        resumeAt_ = loop_.Time() + step.values[0];
        setup_->Pause();
    }
}

std::shared_ptr<EndGameInfo> Rehearsal::RunToEnd(double frameSeconds, double mostSeconds) {
    for (const double end = loop_.Time() + mostSeconds; !result_ && loop_.Time() < end;) Run(frameSeconds);
    return result_;
}

}  // namespace Durazi
