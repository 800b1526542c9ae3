#include "game/gameplay/catch_spawner_locations.h"

#include "game/content/beatmap/note_direction.h"

template struct engine::Registered<Durazi::CatchSpawnerLocationManager>;

namespace Durazi {

void CatchSpawnerLocationManager::Fields(engine::FieldList& f) {
    FIELDS(f, singleNoteSpawners, singleNoteLeftHandTouchBars, singleNoteRightHandTouchBars, doubleNoteSpawners,
           doubleNoteLeftHandTouchBars, doubleNoteRightHandTouchBars, inwardSpawners, outwardSpawners, inwardCSpawners,
           outwardCSpawners, clockwiseSpawners, aniClockwiseSpawners, centerSingleNoteSpawner, centerDoubleNoteSpawner,
           centerSingleNoteTouchBars, centerDoubleNoteTouchBars, leftCrazySpawner, rightCrazySpawner, mode);
}

void CatchSpawnerLocationManager::SetMode(Mode newMode) {
    mode = newMode;
    RefreshLocations();
}

engine::vec3 CatchSpawnerLocationManager::ChangePosIfNeeded(engine::vec3 position) const {
    if (mode == Mode::Collab && position.x != 0) position.x += std::copysign(collabModeAvatarXOffset, position.x);
    return position;
}

void CatchSpawnerLocationManager::RefreshLocations() {
    const auto& layout = CatchGameConfig::Instance();
    auto place = [this](const engine::Ref<engine::Node>& object, engine::vec2 at) {
        object->position = ChangePosIfNeeded({at, 0});
    };
    place(centerSingleNoteSpawner, layout.centerLocation);
    place(centerDoubleNoteSpawner, layout.centerLocation);
    for (auto* touchBars : {&centerSingleNoteTouchBars, &centerDoubleNoteTouchBars})
        for (auto& touchBar : *touchBars) place(touchBar, layout.centerLocation);

    for (size_t i = 0; i < layout.singleTargetLocations.size(); ++i) {
        for (auto* objects : {&singleNoteSpawners, &singleNoteLeftHandTouchBars, &singleNoteRightHandTouchBars})
            place(objects->at(i), layout.singleTargetLocations[i]);
        for (auto* objects : {&doubleNoteSpawners, &doubleNoteLeftHandTouchBars, &doubleNoteRightHandTouchBars})
            place(objects->at(i), layout.doubleTargetLocations[i]);
        place(inwardSpawners.at(i), layout.inwardSlashConfigs[i]->start2D);
        place(outwardSpawners.at(i), layout.outwardSlashConfigs[i]->start2D);
        place(inwardCSpawners.at(i), layout.inwardCSlashConfigs[i]->start2D);
        place(outwardCSpawners.at(i), layout.outwardCSlashConfigs[i]->start2D);
        place(clockwiseSpawners.at(i), layout.clockwiseSlashConfigs[i]->start2D);
        place(aniClockwiseSpawners.at(i), layout.antiClockwiseSlashConfigs[i]->start2D);
    }
    leftCrazySpawner->position = {-5, 0, 0};  // the same in both layouts
    rightCrazySpawner->position = {5, 0, 0};
}

}  // namespace Durazi
