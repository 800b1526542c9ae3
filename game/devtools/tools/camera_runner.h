// tools/camera: opens any camera at any size and rate, and steers one that can straighten its picture.
#pragma once
#include "engine/ui/image.h"
#include "game/tracking/camera/camera.h"

namespace engine {
class Button;
class Text;
class TextField;
}  // namespace engine
namespace Durazi {
class Dropdown;
}

namespace Lumora {

enum class CameraType { ExternalTextureCamera, PixelBufferCamera };

class CameraRunner final : public engine::Component {
public:
    int targetWidth = 1280, targetHeight = 720, targetFps = 30;  // of the next camera
    CameraType cameraType = CameraType::PixelBufferCamera;
    engine::Ref<engine::RawImage> display;
    engine::Ref<Durazi::Dropdown> cameraDeviceDropdown, specificationDropdown;
    engine::Ref<engine::Button> confirmButton, cycleButton, stopButton, restartButton, previewButton, reloadButton,
        pitchButton;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnStart() override;
    void OnUpdate() override;
    void OnDestroy() override { StopCamera(); }

    void CycleCamera();
    void OnConfirm();
    void StopCamera();
    void RestartCamera();
    void TogglePreview();
    void ReloadScene();
    void FlipPitch();
    float GetCameraFps() const { return halixCamera_ ? halixCamera_->Fps() : 0; }

    const HalixCamera* GetCamera() const { return halixCamera_.get(); }  // null: none is open
    IDewarpModule* DewarpModule() const { return halixCamera_ ? halixCamera_->DewarpModule() : nullptr; }

private:
    void QueryCamera();
    void OnCameraDeviceDropdownChange(int value);
    bool CreateCamera();
    engine::Task<> StartCamera();
    engine::Task<> PitchUpAndDown();

    std::optional<HalixCameraDevice> currentDevice_;
    std::unique_ptr<HalixCamera> halixCamera_;
};

// Reads and writes one value of a camera that straightens its picture. While somebody types, the page has no keys.
class DewarpSettingController final : public engine::Component {
public:
    static constexpr int callOrder = -1;  // before the text field, which also ends with a key

    engine::Ref<CameraRunner> cameraRunner;
    engine::Ref<Durazi::Dropdown> propertyDropDown;
    engine::Ref<engine::TextField> input;
    engine::Ref<engine::Button> applyButton;
    void Fields(engine::FieldList&) override;
    void OnStart() override;
    void OnUpdate() override;

private:
    IDewarpModule* FindModule() const;  // null, and two lines in the log: there is none
    void DropdownValueChanged();
    void OnApplyClick();
    std::vector<DewarpProperty> dropDownValues_;
};

// Frame rates and sizes, once a second.
class HalixCameraDebugUtil final : public engine::Component {
public:
    engine::Ref<CameraRunner> cameraRunner;
    void Fields(engine::FieldList&) override;
    void OnUpdate() override;

private:
    double time_ = 0;  // seconds since the last text
};

}  // namespace Lumora
