// The cameras of this machine, and one of them at work. Main thread, except where a comment says otherwise.
#pragma once
#include <atomic>
#include <mutex>
#include <opencv2/core/mat.hpp>
#include <thread>

#include "engine/async/task.h"
#include "game/tracking/camera/camera_source.h"

namespace engine {
class Texture;
}

namespace Lumora {

struct HalixCameraDevice {
    enum class ViewAngle { UNKNOWN, ULTRA_WIDE, WIDE, TELEPHOTO };

    std::string deviceName;
    bool isFrontFacing = true, isSupportDewarp = false;
    float fieldOfView = 0;
    int index = 0;  // among all sources; those without specifications are not listed
    std::shared_ptr<CameraSource> source;

    ViewAngle GetViewAngle() const;
    const std::vector<CameraSpecification>& GetSpecifications() const { return source->specifications; }
    // The wished one, else the one whose size is nearest to the wish, unless it is much too slow, and then the fastest.
    // (-1, -1, -1) of none.
    static CameraSpecification GetOptimalSpecification(CameraSpecification desired,
                                                       std::vector<CameraSpecification> specs);
};

// A camera is opened once. Its own thread reads the pictures, so that nothing here ever waits for hardware. While that
// fails it tries again and again: the other program that has the camera may end at any moment. While the game is
// minimised others may have the camera.
class HalixCamera : public engine::Owner {
public:
    // Called for each frame (RGBA, bottom row first) on the camera's thread. The pixels are valid during the call only.
    using PixelBufferDelegate = std::function<void(const cv::Mat& frame)>;

    HalixCamera(HalixCameraDevice device, int width, int height, int fps);
    ~HalixCamera() override { Close(); }

    void Open(PixelBufferDelegate callback = {});
    void Close();  // no frame comes after it returns

    bool isRenderPreview = true;  // keep the texture up to date
    // The newest picture; null before the first one. Black while there is trouble.
    const std::shared_ptr<engine::Texture>& CameraTexture() const { return texture_; }
    int PictureCount() const { return pictureCount_; }  // how often the texture got a new one

    const HalixCameraDevice& Device() const { return device_; }
    IDewarpModule* DewarpModule() const { return device_.source->Dewarp(); }  // null: the camera has none
    float Fps() const { return fps_; }                                        // 0 until pictures come; any thread
    CameraTrouble Trouble() const { return trouble_; }                        // until the next picture; any thread

private:
    void StartReading();
    void StopReading();
    void Run(CameraSpecification specification);  // the camera's thread
    void ReadPictures();
    void Publish(cv::Mat& frame);
    engine::Task<> KeepTexture();

    HalixCameraDevice device_;
    CameraSpecification wanted_;
    PixelBufferDelegate callback_;
    std::shared_ptr<engine::Texture> texture_;
    int pictureCount_ = 0;

    bool isOpen_ = false;
    std::optional<StopSignal> stop_;
    std::atomic<float> fps_ = 0;
    std::atomic<CameraTrouble> trouble_ = CameraTrouble::None;
    std::mutex mutex_;
    cv::Mat newest_;  // handed over to the main thread
    bool hasNewest_ = false;
    cv::Mat shown_;
    std::thread thread_;
};

namespace DeviceQuery {

// The list is read on the first question, and again when cameras come and go, at most once a second and never amid a
// frame.
int CameraDeviceCount();
CameraTrouble Trouble();                                // why there is none
const HalixCameraDevice* QueryCameraDevice(int index);  // null, and an error, beyond the end
std::vector<HalixCameraDevice> QueryCameraDevice(bool isFrontFacing, HalixCameraDevice::ViewAngle viewAngle);
void RefreshDeviceList();  // now

std::unique_ptr<HalixCamera> CreateHalixCamera(const HalixCameraDevice&, int width, int height, int fps);
// The first one with this facing, else the first one; null without any camera.
std::unique_ptr<HalixCamera> CreateHalixCamera(bool isFrontCamera, int width, int height, int fps);

// Ends, with true, as soon as the system lets the player use a camera.
engine::Task<bool> RequestCameraPermission(const engine::Owner& requester);

std::string FilmAtLaunch();  // that the option --film puts in the camera's place, or nothing

// Puts these in the place of the machine's cameras, as long as the frame loop lives. For tests.
using Sources = std::vector<std::shared_ptr<CameraSource>>;
void UseSources(std::function<Sources()> find);

}  // namespace DeviceQuery
}  // namespace Lumora
