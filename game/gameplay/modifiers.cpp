#include "game/gameplay/modifiers.h"

#include <stdexcept>

#include "engine/base/format.h"
#include "game/bodypose/motion_detectors.h"
#include "game/bodypose/pose_post_processors.h"
#include "game/gameplay/game_engine_manager.h"
#include "game/gameplay/note_spawner.h"
#include "game/gameplay/toggle_state_manager.h"
#include "game/gameplay/wheel.h"

template struct engine::Registered<Durazi::ModCollection>;
template struct engine::Registered<Durazi::SlashLaneSpeedModController>;
template struct engine::Registered<Durazi::CatchSpeedModController>;
template struct engine::Registered<Durazi::NoteSizeModController>;
template struct engine::Registered<Durazi::SlashLaneLengthModController>;
template struct engine::Registered<Durazi::LifeSystemModController>;
template struct engine::Registered<Durazi::BeatmapModController>;
template struct engine::Registered<Durazi::LargeSlashModController>;
template struct engine::Registered<Durazi::PoseModController>;
template struct engine::Registered<Durazi::CircleLaneModController>;

namespace Durazi {

void ModController::Fields(engine::FieldList& f) {
    FIELDS(f, useOverride, gameEngineManager);
}
void ModCollection::Fields(engine::FieldList& f) {
    FIELDS(f, modControllers);
}

// Calls the function for every spawner of the kind, of every player, active or not.
template <class Spawner, class F>
static void ForEachSpawner(GameEngineManager& engines, F apply) {
    for (TargetGenerationCore* spawner : engines.AllTargetGenerators())
        if (auto* wanted = dynamic_cast<Spawner*>(spawner)) apply(*wanted);
}

// ---- speed

void SlashLaneSpeedModController::ApplyMod() {
    const float factor = ValueOr(gameEngineManager->Settings().preference.slashNoteSpeed);
    ForEachSpawner<TargetLane>(*gameEngineManager, [&](TargetLane& lane) {
        lane.SetNoteMoveSpeed(factor * lane.defaultNoteMoveSpeed);
        lane.GetNode().position.z = factor * lane.defaultLanePushForwardLength;
    });
    ForEachSpawner<CrazyNoteLane>(
        *gameEngineManager, [&](CrazyNoteLane& lane) { lane.SetNoteMoveSpeed(factor * lane.defaultNoteMoveSpeed); });
}

void CatchSpeedModController::ApplyMod() {
    const float factor = ValueOr(gameEngineManager->Settings().preference.catchNoteSpeed);
    ForEachSpawner<TargetSpawner>(*gameEngineManager,
                                  [&](TargetSpawner& spawner) { spawner.SetSpeedMultiplier(factor); });
    ForEachSpawner<TargetLane>(*gameEngineManager,
                               [&](TargetLane& lane) { lane.SetNoteMoveSpeed(factor * lane.defaultNoteMoveSpeed); });
}

// ---- size and length

void NoteSizeModController::ApplyMod() {
    const float factor = ValueOr(gameEngineManager->Settings().preference.catchNoteSize);
    for (auto* spawner : gameEngineManager->AllTargetGenerators()) spawner->SetNoteSizeMultiplier(factor);
}

void SlashLaneLengthModController::ApplyMod() {
    const float factor = ValueOr(gameEngineManager->Settings().preference.slashNoteDistance);
    auto apply = [&](auto& lane) { lane.SetLaneLength(factor * lane.defaultLaneLength); };
    ForEachSpawner<TargetLane>(*gameEngineManager, apply);
    ForEachSpawner<CrazyNoteLane>(*gameEngineManager, apply);
}

// ---- life and chart

void LifeSystemModController::ConfigWithModifierConfigs(const ModifierConfigs& configs) {
    for (auto& config : configs)
        if (dynamic_cast<const LifeSystemModifierConfig*>(config.get())) useOverride = overrideEnableLifeSystem = true;
}
void LifeSystemModController::ApplyMod() {
    const bool enabled =
        useOverride ? overrideEnableLifeSystem : gameEngineManager->Settings().switches->enableLifeSystem;
    for (auto& engine : gameEngineManager->AllGameEngines()) engine->lifeController->lifeSystemEnabled = enabled;
}
void LifeSystemModController::Fields(engine::FieldList& f) {
    ModController::Fields(f);
    FIELDS(f, overrideEnableLifeSystem);
}

void BeatmapModController::ApplyMod() {
    const auto type = ValueOr(BeatmapModType(gameEngineManager->Settings().switches->beatmapModTypeNumber));
    for (auto& engine : gameEngineManager->AllGameEngines()) engine->beatmapController->SetBeatmapModType(type);
}

// ---- strokes and poses

void LargeSlashModController::ApplyMod() {
    const float factor = ValueOr(gameEngineManager->Settings().switches->largeSlashMultiplier);
    for (ToggleStateManagerCore* states : gameEngineManager->ToggleStateManagers())
        for (auto& detector : states->GetAllDirectionalMotionDetectors())
            detector->moveLengthThresholdInInches = factor * defaultSlashMoveLength;
}
void LargeSlashModController::Fields(engine::FieldList& f) {
    ValueModController::Fields(f);
    FIELDS(f, defaultSlashMoveLength);
}

static std::shared_ptr<const PoseModifierConfig> PoseModifierOfSwitch(int number) {
    using enum PoseModType;
    auto withValue = [](PoseModType type, float value) {
        return std::make_shared<FloatValuePoseModifierConfig>(type, value);
    };
    switch (number) {
        case 0:
            return std::make_shared<PoseModifierConfig>(None);
        case 1:
            return withValue(LongArm, 2);
        case 2:
            return withValue(ShortArm, 0.5f);
        case 3:
            return std::make_shared<PoseModifierConfig>(ReverseLeftRight);
        case 4:
            return std::make_shared<PoseModifierConfig>(ReverseUpDown);
        case 5:
            return withValue(PoseHorizontalScale, 2);
        case 6:
            return withValue(PoseRotation, 15);
        case 7:
            return withValue(PoseRotation, 45);
        default:
            throw std::out_of_range(engine::Format("poseModTypeNumber {0}", number));
    }
}

void PoseModController::ConfigWithModifierConfigs(const ModifierConfigs& configs) {
    for (auto& config : configs) {
        if (auto* withValue = dynamic_cast<const FloatValuePoseModifierConfig*>(config.get()))
            overridePoseModifierConfig_ = std::make_shared<FloatValuePoseModifierConfig>(*withValue);
        else if (auto* plain = dynamic_cast<const PoseModifierConfig*>(config.get()))
            overridePoseModifierConfig_ = std::make_shared<PoseModifierConfig>(*plain);
        else
            continue;
        useOverride = true;
    }
}
void PoseModController::ApplyMod() {
    postProcessor->SetModifierConfig(
        useOverride ? overridePoseModifierConfig_
                    : PoseModifierOfSwitch(gameEngineManager->Settings().switches->poseModTypeNumber));
}
void PoseModController::Fields(engine::FieldList& f) {
    ModController::Fields(f);
    FIELDS(f, postProcessor);
}

// ---- circle lanes

void CircleLaneModController::ApplyMod() {
    const bool on = forceUseCircleLaneMod || gameEngineManager->Settings().switches->useCircleLaneStyleInCatch;
    for (auto& engine : gameEngineManager->AllGameEngines()) {
        auto& player = dynamic_cast<CatchOnePlayerGameEngine&>(*engine);
        player.defaultSpawnersRoot->SetActive(!on);
        player.circleLanesRoot->SetActive(on);
        if (player.wheelActivationController) player.wheelActivationController->SetEnabled(!on);  // no lane has wheels
    }
}
void CircleLaneModController::Fields(engine::FieldList& f) {
    ModController::Fields(f);
    FIELDS(f, forceUseCircleLaneMod);
}

}  // namespace Durazi
