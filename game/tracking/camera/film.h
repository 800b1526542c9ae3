// A film from a file: a folder of pictures (PNG or JPEG, in the order of their names, 30 a second), an AVI file with
// JPEG pictures, as most tools write it ("Motion JPEG"), an IVF file with VP9 pictures, or one picture that moves. One
// thread at a time.
#pragma once
#include <filesystem>
#include <fstream>

#include "game/tracking/camera/camera_source.h"

namespace Lumora {

class Film {
public:
    // Throws with a text that names the file and what is wrong with it.
    static std::unique_ptr<Film> Open(const std::filesystem::path& path);
    virtual ~Film() = default;

    cv::Size size;
    double fps = 30;
    int length = 0;                                    // pictures
    virtual void Read(int index, cv::Mat& frame) = 0;  // RGBA, bottom row first
};

// A film in a camera's place, over and over again at its own speed.
class FilmCamera : public CameraSource {
public:
    explicit FilmCamera(std::filesystem::path path);
    void Open(const CameraSpecification& wanted) override;
    bool Read(cv::Mat& frame, const StopSignal& stop) override;
    void Close() override { film_.reset(); }

private:
    std::filesystem::path path_;
    std::unique_ptr<Film> film_;
    double start_ = 0;  // steady seconds
    int64_t next_ = 0;
};

}  // namespace Lumora
