#include "game/ui/widgets/video_player.h"

#include <deque>

#include "engine/animation/tween.h"
#include "engine/base/log.h"
#include "engine/objects/library.h"
#include "engine/ui/image.h"
#include "game/tracking/camera/film.h"
#include "game/tracking/image_utils.h"

template struct engine::Registered<Durazi::VideoPlayer>;
template struct engine::Registered<Durazi::AnimatingBackground>;

namespace Durazi {

using namespace engine;

static std::shared_ptr<Object> OpenClip(const std::filesystem::path& file) {
    Lumora::Film::Open(file);  // says what is wrong with it
    auto clip = std::make_shared<VideoClip>();
    clip->file = file;
    return clip;
}
static const FileLoader clips(".ivf", {OpenClip});

struct VideoPlayer::Reel {
    struct Pictures {
        std::shared_ptr<Lumora::Film> film;
        std::vector<cv::Mat> frames;
    };
    static constexpr int most = 4;  // pictures that are read ahead

    explicit Reel(Asset<VideoClip> clip) : clip(std::move(clip)) {}
    Asset<VideoClip> clip;
    std::shared_ptr<Lumora::Film> film;  // used by one job after the other
    std::optional<Task<Pictures>> job;
    std::deque<cv::Mat> ahead;
    int next = 0;    // to be read; counted on when the film begins again
    int shown = -1;  // in the texture
    std::shared_ptr<Texture> texture;

    void ReadAhead(bool isLooping) {
        if (job && job->IsDone()) {
            Pictures read = std::exchange(job, std::nullopt)->Result();
            film = std::move(read.film);
            next += int(read.frames.size());
            std::ranges::move(read.frames, std::back_inserter(ahead));
        }
        int count = film ? most - int(ahead.size()) : 1;
        if (film && !isLooping) count = std::min(count, film->length - next);
        if (job || count <= 0) return;
        job = OnPool([film = film, file = clip->file, from = next, count]() mutable {
            if (!film) film = Lumora::Film::Open(file);
            Pictures read{film, std::vector<cv::Mat>(size_t(count))};
            for (int i = 0; i < count; ++i) film->Read((from + i) % film->length, read.frames[size_t(i)]);
            return read;
        });
    }
    bool ShowUntil(int picture, RawImage& image) {  // false: it shows that one already, or can't yet
        cv::Mat frame;
        for (; shown < picture && !ahead.empty(); ++shown) {
            frame = std::move(ahead.front());
            ahead.pop_front();
        }
        if (frame.empty()) return false;
        Lumora::OpenCVUtils::WriteTexture(texture, frame);
        image.texture = texture;
        return true;
    }
};

VideoPlayer::VideoPlayer() = default;  // here its reel is known
VideoPlayer::~VideoPlayer() = default;

void VideoPlayer::Fields(FieldList& f) {
    FIELDS(f, Optional(clip), image, playOnAwake, isLooping);
    f.Operation("Play", &VideoPlayer::Play);
}

void VideoPlayer::Play() {
    if (reel_ && reel_->shown > 0) reel_ = std::make_unique<Reel>(reel_->clip);
    isPlaying_ = true;
    time_ = 0;
}

void VideoPlayer::OnUpdate() {
    if (!clip) return;
    if (!reel_ || reel_->clip != clip) {
        reel_ = std::make_unique<Reel>(clip);
        isPrepared_ = false;
        isPlaying_ |= playOnAwake;
        time_ = 0;
    }
    try {
        reel_->ReadAhead(isLooping);
    } catch (const std::exception& error) {
        LogError("{0}", error.what());
        clip = nullptr;
        isPlaying_ = false;
        image->SetEnabled(false);
        errorReceived.Raise();
        return;
    }
    if (reel_->shown < 0) {
        if (reel_->ShowUntil(0, *image) && !std::exchange(isPrepared_, true)) prepareCompleted.Raise();
        return;
    }
    if (!isPlaying_) return;
    time_ += Frames().Delta();
    const int length = reel_->film->length, round = reel_->shown / length;
    const double end = length / reel_->film->fps;
    reel_->ShowUntil(int(time_ * reel_->film->fps + 1e-6), *image);
    const bool isOver = !isLooping && reel_->shown == length - 1 && FrameLoop::Reached(time_, end);
    if (isOver) isPlaying_ = false;
    if (isOver || reel_->shown / length != round) loopPointReached.Raise();
}

void AnimatingBackground::Fields(FieldList& f) {
    FIELDS(f, backgroundVideoPlayer, fadeInGraphics, fadeOutGraphics);
}
void AnimatingBackground::OnCreate() {
    for (auto& graphic : fadeInGraphics) graphic->color = vec4(0);
    backgroundVideoPlayer->prepareCompleted.Add(*this, [this] { BackgroundVideoPlayerOnPrepareCompleted(); });
}
void AnimatingBackground::BackgroundVideoPlayerOnPrepareCompleted() {
    const auto fade = [this](Graphic& graphic, vec4 to) {
        TweenTo(graphic, graphic.color, to, fadeDuration).Until(EndOf(*this));
    };
    for (auto& graphic : fadeInGraphics) fade(*graphic, vec4(1));
    for (auto& graphic : fadeOutGraphics) fade(*graphic, WithAlpha(graphic->color, 0));
}

}  // namespace Durazi
