// The people of a film in front of the game's camera, see Film::Open: over and over again, at the game's own speed.
// Each of their pictures is looked at in its own time, however long that takes.
#pragma once
#include <filesystem>

#include "engine/base/clock.h"
#include "game/bodypose/pose_detectors.h"

namespace Lumora {
class CvDetectionManager;
class VideoFrameProvider;
}  // namespace Lumora

namespace Durazi {

class FilmedPlayers {
public:
    explicit FilmedPlayers(const std::filesystem::path& film);

    void StepBefore(Lumora::CvDetectionManager& pipeline);  // which hasn't started yet
    void Seek(double seconds);                              // the film goes on from there
    void LetPass(double seconds);                           // before each frame

private:
    const std::filesystem::path file_;
    engine::ManualClock clock_;
    engine::Ref<Lumora::VideoFrameProvider> film_;
    std::optional<engine::Task<std::shared_ptr<Lumora::HalixBodyPoseDetectorBase>>> network_;
};

}  // namespace Durazi
