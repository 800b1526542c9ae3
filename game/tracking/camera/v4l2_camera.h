// Cameras of the Linux kernel's video interface.
#pragma once
#include <sys/types.h>

#include "game/tracking/camera/camera_pictures.h"
#include "game/tracking/camera/camera_source.h"

namespace Lumora {

// The few calls that a video device answers; tests answer them in its place.
class VideoDevice {
public:
    virtual ~VideoDevice() = default;
    virtual int Control(unsigned long request, void* argument) = 0;  // 0, or an error number
    virtual uint8_t* Map(size_t length, off_t offset) = 0;           // null when it fails
    virtual void Unmap(uint8_t* memory, size_t length) = 0;
    virtual bool Wait(const StopSignal& stop, double seconds) = 0;  // for a picture or an error
};

class V4l2Camera : public CameraSource {
public:
    using Opener = std::function<std::unique_ptr<VideoDevice>()>;  // throws std::system_error
    V4l2Camera(std::string name, Opener open);                     // asks the device what it can do

    CameraTrouble Trouble() const override { return trouble_; }
    void Open(const CameraSpecification& wanted) override;
    bool Read(cv::Mat& frame, const StopSignal& stop) override;
    void Close() override;

private:
    struct Format {
        uint32_t pixels;
        CameraSpecification specification;
    };
    struct Buffer {
        uint8_t* memory;
        size_t length;
    };
    CameraTrouble ReadFormats(VideoDevice& device);
    void ReadRates(VideoDevice& device, uint32_t pixels, int width, int height);
    void Control(unsigned long request, void* argument, const char* what);

    Opener opener_;
    CameraTrouble trouble_;
    std::vector<Format> formats_;

    // While it is open.
    std::unique_ptr<VideoDevice> device_;
    std::vector<Buffer> buffers_;
    std::optional<RawFormat> rawFormat_;  // none: the pictures are compressed
    uint32_t bytesPerRow_ = 0;
    int width_ = 0, height_ = 0;
    bool streams_ = false;
};

// Keeps those of `known` that are still plugged in.
std::vector<std::shared_ptr<CameraSource>> FindV4l2Cameras(const std::vector<std::shared_ptr<CameraSource>>& known);

}  // namespace Lumora
