// Worlds outside of a play: for pictures, and to look through all of them.
#pragma once
#include "game/stage/gameplay_scene.h"

namespace Durazi {

// Shows them in turn. Arrow keys choose: sideways the world, up and down the part of the song.
class WorldParade final : public engine::Component {
public:
    std::vector<engine::Ref<GameplaySceneManager>> managers;  // of the lanes, then of the places
    std::vector<engine::Ref<engine::Camera>> cameras;         // in the same order
    int shown = 0;                                            // the first of the lanes' worlds; the places' follow
    float secondsEach = 0;                                    // until the next one comes by itself; 0: none comes
    void Fields(engine::FieldList&) override;
    void OnStart() override;
    void OnUpdate() override;

private:
    void Show();
    void ShowLevel();
    std::vector<std::pair<size_t, std::string>> worlds_;  // the manager of each, and its type
    int level_ = 0;
    double nextAt_ = 0;
};

}  // namespace Durazi
