/*
 * Runs a test page for cameras: one component opens, switches and stops a camera, one edits a
 * single dewarp value, and one prints rates. CameraRunner lists the devices and picks one at the
 * start; after that, choosing another device or size goes through RestartCamera, which waits for
 * permission before it makes and opens a camera. The other two reach the camera only through
 * CameraRunner and must cope with none being open. Each update shows whatever picture the current
 * camera has.
 */
#include "game/devtools/tools/camera_runner.h"

#include "engine/base/log.h"
#include "engine/objects/library.h"
#include "engine/program/application.h"
#include "engine/program/pictures.h"
#include "engine/ui/button.h"
#include "engine/ui/text.h"
#include "engine/ui/text_field.h"
#include "game/tracking/debug_fields.h"
#include "game/tracking/numeric.h"
#include "game/ui/navigation/keyboard_navigation_controller.h"
#include "game/ui/widgets/dropdown.h"
#include "game/ui/widgets/small_widgets.h"

template struct engine::Registered<Lumora::CameraRunner>;
template struct engine::Registered<Lumora::DewarpSettingController>;
template struct engine::Registered<Lumora::HalixCameraDebugUtil>;

namespace Lumora {

// ---- the camera

void CameraRunner::Fields(engine::FieldList& f) {
    FIELDS(f, targetWidth, targetHeight, targetFps, cameraType, display, cameraDeviceDropdown, specificationDropdown,
           confirmButton, cycleButton, stopButton, restartButton, previewButton, reloadButton, pitchButton);
}

void CameraRunner::OnCreate() {
    cameraDeviceDropdown->ValueChangedByUser.Add(*this, [this](int value) { OnCameraDeviceDropdownChange(value); });
    const std::pair<engine::Ref<engine::Button>, void (CameraRunner::*)()> buttons[] = {
        {confirmButton, &CameraRunner::OnConfirm},     {cycleButton, &CameraRunner::CycleCamera},
        {stopButton, &CameraRunner::StopCamera},       {restartButton, &CameraRunner::RestartCamera},
        {previewButton, &CameraRunner::TogglePreview}, {reloadButton, &CameraRunner::ReloadScene},
        {pitchButton, &CameraRunner::FlipPitch}};
    // operation refers to the local array, which is gone when a button is clicked, so the lambda
    // keeps its own copy of the member pointer.
    for (auto& [button, operation] : buttons) button->clicked.Add(*this, [this, run = operation] { (this->*run)(); });
    engine::App().paused.Add(*this, [this] {
        engine::LogInfo("OnApplicationPause pauseStatus:{0}", true);
        StopCamera();
    });
    engine::App().resumed.Add(*this, [this] {
        engine::LogInfo("OnApplicationPause pauseStatus:{0}", false);
        RestartCamera();
    });
    DeviceQuery::RefreshDeviceList();
}

void CameraRunner::OnStart() {
    engine::App().vSyncCount = 0;
    engine::App().frameLimit = 60;
    // CreateCamera opens currentDevice_, so a device must be picked first.
    QueryCamera();
    RestartCamera();
}

void CameraRunner::QueryCamera() {
    const int count = DeviceQuery::CameraDeviceCount();
    engine::LogInfo("DeviceQuery.CameraDeviceCount() {0}", count);
    std::vector<std::string> names;
    for (int i = 0; i < count; ++i) {
        const HalixCameraDevice& device = *DeviceQuery::QueryCameraDevice(i);
        // The last front camera wins, and the first device stands in when there is no front one:
        // back, front, back picks the second; back, back picks the first.
        if (device.isFrontFacing || !currentDevice_) currentDevice_ = device;
        names.push_back(device.deviceName);
        engine::LogInfo("deviceName: {0} isFrontFacing: {1} fov: {2}", device.deviceName, device.isFrontFacing,
                        device.fieldOfView);
    }
    cameraDeviceDropdown->SetOptions(std::move(names));
    cameraDeviceDropdown->SetValue(0);
    OnCameraDeviceDropdownChange(0);
}

void CameraRunner::OnCameraDeviceDropdownChange(int value) {
    if (value >= DeviceQuery::CameraDeviceCount()) return;
    std::vector<std::string> specifications;
    for (const CameraSpecification& each : DeviceQuery::QueryCameraDevice(value)->GetSpecifications()) {
        specifications.push_back(engine::Format("w:{0} h:{1} fps:{2}", each.width, each.height, each.fps));
        engine::LogInfo("Available Specs- {0}", specifications.back());
    }
    specificationDropdown->SetOptions(std::move(specifications));
    specificationDropdown->SetValue(0);
}

// Copies the chosen size and rate into the target fields, which CreateCamera reads on this restart
// and on later ones, also for another device after CycleCamera.
void CameraRunner::OnConfirm() {
    const int chosen = cameraDeviceDropdown->value, specification = specificationDropdown->value;
    if (chosen >= DeviceQuery::CameraDeviceCount()) return;  // it was unplugged
    currentDevice_ = *DeviceQuery::QueryCameraDevice(chosen);
    const auto& offered = currentDevice_->GetSpecifications();
    const CameraSpecification& wanted = offered[std::min(size_t(specification), offered.size() - 1)];
    targetWidth = wanted.width, targetHeight = wanted.height, targetFps = wanted.fps;
    RestartCamera();
}

// Looks the current device up by its source and takes the one after it: of three devices, index 2
// leads to (2 + 1) % 3 = 0. A device that is no longer listed, or none so far, leads to index 0.
void CameraRunner::CycleCamera() {
    const int count = DeviceQuery::CameraDeviceCount();
    if (count == 0) return;
    int next = 0;
    for (int i = 0; i < count; ++i)
        if (currentDevice_ && DeviceQuery::QueryCameraDevice(i)->source == currentDevice_->source)
            next = (i + 1) % count;
    currentDevice_ = *DeviceQuery::QueryCameraDevice(next);
    RestartCamera();
}

bool CameraRunner::CreateCamera() {
    if (!currentDevice_) return false;
    engine::LogInfo("device {0}", currentDevice_->index);
    halixCamera_ = DeviceQuery::CreateHalixCamera(*currentDevice_, targetWidth, targetHeight, targetFps);
    if (IDewarpModule* module = DewarpModule()) {
        module->SetDewarpParam(DewarpProperty::Pitch, 10);
        module->SetDewarpActive(true);
        module->ApplyDewarpSetting([] { engine::LogInfo("Applied First"); });
    }
    return true;
}

// A coroutine: it may pause at the request, and other starts can run meanwhile. Without permission
// it makes no camera, and OnUpdate keeps the display off.
engine::Task<> CameraRunner::StartCamera() {
    if (!co_await DeviceQuery::RequestCameraPermission(*this)) {
        engine::LogInfo("CameraRunner: No camera permission");
        co_return;
    }
    engine::LogInfo("Permission Granted");
    StopCamera();  // that of another start, which waited as well
    if (CreateCamera()) halixCamera_->Open();
}

void CameraRunner::RestartCamera() {
    StopCamera();
    StartCamera().Forget();
}

void CameraRunner::StopCamera() {
    halixCamera_.reset();
}

void CameraRunner::OnUpdate() {
    // Null without a camera or while it has no picture, so the display is cleared and switched off
    // instead of keeping the picture of a stopped camera.
    const auto texture = halixCamera_ ? halixCamera_->CameraTexture() : nullptr;
    display->texture = texture;
    display->SetEnabled(texture != nullptr);
    if (texture) display->GetNode().SetAreaSize({texture->width, texture->height});
}

// ---- the buttons

void CameraRunner::TogglePreview() {
    if (!halixCamera_) return;
    halixCamera_->isRenderPreview = !halixCamera_->isRenderPreview;
    engine::LogInfo("halixCamera.isRenderPreview: {0}", halixCamera_->isRenderPreview);
}

void CameraRunner::ReloadScene() {
    const std::string* scene = nullptr;
    // Goes on to the root instead of stopping at the first match, so the outermost node with a
    // source wins: the whole scene is loaded, not a piece nested in it.
    for (const engine::Node* node = &GetNode(); node; node = node->Parent())
        if (node->source) scene = node->source;
    if (scene) GetNode().GetWorld()->Load(engine::Content().Load<engine::Node>(*scene)).Forget();
}

void CameraRunner::FlipPitch() {
    PitchUpAndDown().Forget();
}

engine::Task<> CameraRunner::PitchUpAndDown() {
    constexpr float speed = 5, widest = 20;  // degrees a second; degrees
    if (!DewarpModule()) co_return;
    DewarpModule()->SetDewarpActive(true);
    // The module is fetched anew after each frame, since it belongs to a camera that may be gone
    // by then; the loop ends when there is none.
    for (float direction = 1; IDewarpModule* module = DewarpModule(); co_await engine::NextFrame()) {
        const float step = float(engine::Frames().Delta()) * speed;
        const float pitch = module->GetDewarpParam(DewarpProperty::Pitch) + step * direction;
        // At 5 degrees a second, a start at 10 passes 20 after two seconds. The direction comes
        // from the sign of the pitch because a step may overshoot: from 25 it stays -1 until the
        // pitch is inside again, where a plain reversal would flip in each frame.
        if (std::abs(pitch) > widest) direction = pitch > 0 ? -1 : 1;  // back, however far a long frame led
        module->SetDewarpParam(DewarpProperty::Pitch, pitch);
        module->ApplyDewarpSetting([] {});
    }
}

// ---- one value

void DewarpSettingController::Fields(engine::FieldList& f) {
    FIELDS(f, cameraRunner, propertyDropDown, input, applyButton);
}

void DewarpSettingController::OnStart() {
    std::vector<std::string> names = propertyDropDown->options;
    // Properties without a name are left out, so a position in the dropdown isn't the enum's
    // number; dropDownValues_ maps one to the other. This needs a dropdown that has no options of
    // its own beforehand, as those get no entry there.
    for (int i = 0; i < int(DewarpProperty::UNKOWN); ++i)
        if (const std::string_view name = ToPropertyString(DewarpProperty(i)); !name.empty()) {
            names.emplace_back(name);
            dropDownValues_.push_back(DewarpProperty(i));
        }
    propertyDropDown->SetOptions(std::move(names));
    propertyDropDown->ValueChangedByUser.Add(*this, [this](int) { DropdownValueChanged(); });
    applyButton->clicked.Add(*this, [this] { OnApplyClick(); });
    Durazi::LetKeysOpen(*input);
}

void DewarpSettingController::OnUpdate() {
    // Otherwise keys pressed while typing would also act on the page.
    if (auto* keys = GetNode().Get<Halix::KeyboardNavigation::KeyboardNavigationController>())
        keys->SetEnabled(!input->IsEditing());
}

IDewarpModule* DewarpSettingController::FindModule() const {
    if (!cameraRunner->GetCamera()) engine::LogInfo("HalixCamera is not created yet");
    IDewarpModule* module = cameraRunner->DewarpModule();
    if (!module) engine::LogInfo("Apply Dewarp Setting fails. It is not a HalixGamedeckCamera");
    return module;
}

void DewarpSettingController::DropdownValueChanged() {
    if (IDewarpModule* module = FindModule())
        input->text = engine::ToText(module->GetDewarpParam(dropDownValues_[size_t(propertyDropDown->value)]));
}

void DewarpSettingController::OnApplyClick() {
    IDewarpModule* module = FindModule();
    if (!module) return;
    // The 0.f gives the type to read; text that isn't such a number ends here, before the camera
    // is touched.
    const auto value = FromText(input->text, 0.f);
    if (!value) return engine::LogInfo("Invalid Input");
    module->SetDewarpActive(true);
    module->SetDewarpParam(dropDownValues_[size_t(propertyDropDown->value)], std::get<float>(*value));
    module->ApplyDewarpSetting([] { engine::LogInfo("Dewarp Applied"); });
}

// ---- rates

void HalixCameraDebugUtil::Fields(engine::FieldList& f) {
    FIELDS(f, cameraRunner);
}

void HalixCameraDebugUtil::OnUpdate() {
    time_ += engine::Frames().UnscaledDelta();
    const auto& pictures = engine::ShownPictures().Recent();
    // While no picture has been shown, time_ keeps growing, so the text then comes with the first
    // one instead of a second later.
    if (time_ <= 1 || pictures.empty()) return;
    time_ = 0;
    const auto& texture = cameraRunner->display->texture;
    GetNode().Get<engine::Text>()->text = engine::Format(
        "{0} OpenGL ES 3 {1} / {2} {3}x{4}", BasicUtils::ToString(1 / pictures.back().whole, 2),
        engine::EnumName(cameraRunner->cameraType), BasicUtils::ToString(cameraRunner->GetCameraFps(), 2),
        texture ? texture->width : 0, texture ? texture->height : 0);
}

}  // namespace Lumora
