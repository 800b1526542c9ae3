// The players' poses of a play, kept in a file and played back: ./play --record FILE, then ./play --poses FILE with the
// same song. Both also work with the replay tool.
#pragma once
#include <filesystem>
#include <fstream>

#include "engine/objects/scene.h"

namespace Lumora {
class BodyPoseDetectionManager;
class CvDetectionManager;
}  // namespace Lumora

namespace Durazi {

class GameLifeCycleController;
class GameSetupControllerV3;

class PoseRecording final : public engine::Component {
public:
    engine::Ref<GameLifeCycleController> gameLifeCycleController;
    engine::Ref<GameSetupControllerV3> gameSetupController;
    engine::Ref<Lumora::CvDetectionManager> cvDetectionManager;
    engine::Ref<Lumora::BodyPoseDetectionManager> bodyPoseDetectionManager;

    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnUpdate() override;

    struct Picture {
        double time;  // seconds since the game has started
        std::vector<uint8_t> packet;
    };
    static std::vector<Picture> Read(const std::filesystem::path& file);  // throws when it is damaged

private:
    double TimeInGame() const { return engine::Frames().Time() - gameStart_; }
    void Record();

    double gameStart_ = 0;
    std::ofstream file_;
    std::vector<Picture> pictures_;  // to play back
    size_t next_ = 0;
    bool isPlaying_ = false;
};

}  // namespace Durazi
