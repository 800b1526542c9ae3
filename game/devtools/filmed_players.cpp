#include "game/devtools/filmed_players.h"

#include "engine/async/catch_up.h"
#include "engine/async/threads.h"
#include "engine/objects/world.h"
#include "game/bodypose/body_pose_detection_manager.h"
#include "game/tracking/camera/video_frame_provider.h"

namespace Durazi {

FilmedPlayers::FilmedPlayers(const std::filesystem::path& film) : file_(std::filesystem::absolute(film)) {
    const engine::Clock now;  // they play today
    clock_.utcTicks = now.UtcTicks();
    clock_.localOffsetTicks = now.LocalOffsetTicks();
}

void FilmedPlayers::StepBefore(Lumora::CvDetectionManager& pipeline) {
    pipeline.SetProviderType(Lumora::CvDetectionManager::FrameProviderType::VideoClip);
    pipeline.asyncInference = false;  // a thread of its own would drop pictures when the machine is busy
    film_ = pipeline.videoFrameProvider;
    film_->video = file_;
    for (auto* poses : pipeline.GetNode().GetWorld()->Root().GetInTree<Lumora::BodyPoseDetectionManager>())
        poses->createDetector = [this](auto&&... what) {
            return network_.emplace(Lumora::CreateBodyPoseDetector(std::forward<decltype(what)>(what)...));
        };
}

void FilmedPlayers::Seek(double seconds) {
    film_->Seek(seconds);
}

void FilmedPlayers::LetPass(double seconds) {
    while (network_ && !network_->IsDone()) {  // it is read from the disk meanwhile
        engine::AwaitPool();
        engine::RunPosted();
    }
    clock_.steadySeconds += seconds;
    clock_.utcTicks += int64_t(seconds * engine::Clock::ticksPerSecond);
}

}  // namespace Durazi
