// Films behind menus, in dialogs and at the start.
#pragma once
#include <filesystem>

#include "engine/objects/scene.h"

namespace engine {
class Graphic;
class RawImage;
}  // namespace engine

namespace Durazi {

// An IVF file, see Lumora::Film.
class VideoClip final : public engine::Object {
public:
    std::filesystem::path file;
};

// Reads its clip ahead on another thread. Main thread.
class VideoPlayer final : public engine::Component {
public:
    VideoPlayer();
    ~VideoPlayer() override;
    engine::Asset<VideoClip> clip;        // code may give it another one
    engine::Ref<engine::RawImage> image;  // shows it from the first picture on
    bool playOnAwake = true;              // as soon as it can
    bool isLooping = false;
    void Fields(engine::FieldList&) override;

    engine::Event<> prepareCompleted;  // the first picture is there
    engine::Event<> errorReceived;     // the clip can't be read
    engine::Event<> loopPointReached;  // the last one has had its time
    bool IsPrepared() const { return isPrepared_; }
    bool IsPlaying() const { return isPlaying_; }
    void Play();  // from the beginning, as soon as it can
    void Stop() { isPlaying_ = false; }

    void OnUpdate() override;

private:
    struct Reel;

    std::unique_ptr<Reel> reel_;  // of the clip that it had in the last frame
    bool isPrepared_ = false, isPlaying_ = false;
    double time_ = 0;  // seconds of the film
};

// Shows its other graphics until the film behind a menu is ready, and then fades over.
class AnimatingBackground final : public engine::Component {
public:
    engine::Ref<VideoPlayer> backgroundVideoPlayer;
    std::vector<engine::Ref<engine::Graphic>> fadeInGraphics, fadeOutGraphics;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

private:
    static constexpr float fadeDuration = .5f;  // seconds
    void BackgroundVideoPlayerOnPrepareCompleted();
};

}  // namespace Durazi
