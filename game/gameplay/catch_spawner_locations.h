// Puts the spawners and touch bars of the hand-target mode at their places around the player.
#pragma once
#include "engine/objects/scene.h"

namespace Durazi {

class CatchSpawnerLocationManager final : public engine::Component {
public:
    static constexpr float collabModeAvatarXOffset = 5;  // metres to the side, for a second figure in the middle
    enum class Mode { Normal, Collab };
    using Objects = std::vector<engine::Ref<engine::Node>>;

    // Ten of each, in the order of the layout.
    Objects singleNoteSpawners, singleNoteLeftHandTouchBars, singleNoteRightHandTouchBars;
    Objects doubleNoteSpawners, doubleNoteLeftHandTouchBars, doubleNoteRightHandTouchBars;
    Objects inwardSpawners, outwardSpawners, inwardCSpawners, outwardCSpawners, clockwiseSpawners, aniClockwiseSpawners;

    engine::Ref<engine::Node> centerSingleNoteSpawner, centerDoubleNoteSpawner;
    Objects centerSingleNoteTouchBars, centerDoubleNoteTouchBars;
    engine::Ref<engine::Node> leftCrazySpawner, rightCrazySpawner;
    Mode mode = Mode::Normal;

    void SetMode(Mode newMode);
    void RefreshLocations();
    engine::vec3 ChangePosIfNeeded(engine::vec3 position) const;

    void Fields(engine::FieldList&) override;
    void OnCreate() override { RefreshLocations(); }
};

}  // namespace Durazi
