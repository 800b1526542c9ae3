/*
 * Tunes the dewarp properties by hand, with a row for each and a preview beside the live camera
 * picture. A first camera runs without dewarping until one raw picture is copied for the preview;
 * a second one with dewarping then replaces it, and from there on keys work and the preview
 * follows the rows. Keys that step a value change its row and the module's config, but only
 * SaveAndApply and ResetAndApply bring the file and the camera into line.
 */
#include "game/devtools/tools/dewarp_module_sysprop_scene.h"

#include "engine/input/input.h"
#include "engine/ui/button.h"
#include "engine/ui/text.h"
#include "engine/ui/text_field.h"
#include "game/devtools/diagnostics/debug_field_page.h"
#include "game/tracking/camera/camera.h"
#include "game/tracking/image_utils.h"
#include "game/ui/navigation/keyboard_navigation_controller.h"

template struct engine::Registered<Lumora::DewarpModuleSyspropSceneController>;

namespace Lumora {

using engine::Key, Halix::KeyboardNavigation::KeyboardNavigationController;

// This is also the order of the rows and of the Tab key.
static constexpr DewarpProperty properties[] = {
    DewarpProperty::UseDewarp,  DewarpProperty::Pitch,       DewarpProperty::Yaw,         DewarpProperty::Roll,
    DewarpProperty::Fov,        DewarpProperty::Radius,      DewarpProperty::OffsetX,     DewarpProperty::OffsetY,
    DewarpProperty::FisheyeFov, DewarpProperty::StrengthHor, DewarpProperty::StrengthVer, DewarpProperty::DewarpMode};

void DewarpModuleSyspropSceneController::Fields(engine::FieldList& f) {
    FIELDS(f, propertyFieldContainer, propertyFieldPanel, propertyFieldPrefab, dewarpPreviewUI, previewImage, status,
           applyButton, resetButton, panelButton, configLevel, requestWidth, requestHeight, fps, rawInputWidth,
           rawInputHeight, debounceTime);
}

void DewarpModuleSyspropSceneController::OnCreate() {
    applyButton->clicked.Add(*this, [this] { SaveAndApply(); });
    resetButton->clicked.Add(*this, [this] { ResetAndApply(); });
    panelButton->clicked.Add(*this, [this] { TogglePanel(); });
}

void DewarpModuleSyspropSceneController::OnStart() {
    for (DewarpProperty property : properties)
        fields_.push_back({property, Instantiate(*propertyFieldPrefab, *propertyFieldContainer)});
    DewarpModuleSysprop& module = DewarpModuleSysprop::Instance();
    module.LoadConfig(configLevel);
    module.ApplyIfCapable();
    // The rows are filled before Disable, which can put "false" into config; the UseDewarp row
    // would then show that instead of the saved value. Dewarping is off only for the raw picture.
    SyncFieldFromDewarpModuleSysprop();
    module.Disable();
    module.ApplyIfCapable();
    CreateCamera(rawInputWidth, rawInputHeight);
}

// ---- the camera

void DewarpModuleSyspropSceneController::CreateCamera(int width, int height) {
    // Counting starts over, so AcquireRaw goes by the pictures of this camera alone.
    frameCount_ = 0;
    if (DeviceQuery::CameraDeviceCount() > 0)  // else the page says what to do
        halixCamera_ = DeviceQuery::CreateHalixCamera(true, width, height, fps);
    if (halixCamera_) halixCamera_->Open([this](const cv::Mat&) { ++frameCount_; });
}

// The first pictures of a camera are often dark, so it takes a later one.
void DewarpModuleSyspropSceneController::AcquireRaw() {
    constexpr int wantedPicture = 50;
    // At 30 pictures a second the wait is about 1.7 seconds. The texture is checked apart, since
    // the count alone doesn't promise one.
    if (frameCount_ < wantedPicture || !halixCamera_->CameraTexture()) return;
    const engine::Texture& seen = *halixCamera_->CameraTexture();
    // A copy, because the next state drops the camera while the preview goes on using the picture.
    auto initTexture = std::make_shared<engine::Texture>(seen.width, seen.height);
    initTexture->CopyFrom(seen);
    dewarpPreviewUI->SetTexture(std::move(initTexture));
    curState_ = State::AcquiredRaw;
}

void DewarpModuleSyspropSceneController::OnUpdate() {
    const bool hasCamera = halixCamera_ && halixCamera_->Trouble() == CameraTrouble::None;
    status->text = !hasCamera                               ? "No camera. Start with --camera fisheye."
                   : curState_ != State::Ready              ? "Taking a raw picture …"
                   : !dewarpPreviewUI->GetNode().IsActive() ? "Hidden"
                                                            : "";
    if (!hasCamera) return;
    previewImage->texture = halixCamera_->CameraTexture();
    previewImage->SetEnabled(previewImage->texture != nullptr);
    if (const auto& texture = previewImage->texture)
        previewImage->GetNode().SetAreaSize({texture->width, texture->height});
    switch (curState_) {
        case State::Init:
            return AcquireRaw();
        case State::AcquiredRaw:
            // The raw camera is closed first, then dewarping is switched on, and only then the
            // second camera opens at the requested size. Ready is set even if none could be made;
            // the hasCamera check above then ends each update early.
            halixCamera_.reset();
            DewarpModuleSysprop::Instance().Enable();
            DewarpModuleSysprop::Instance().ApplyIfCapable();
            CreateCamera(requestWidth, requestHeight);
            curState_ = State::Ready;
            return;
        case State::Ready:
            HandleKeys();
            SyncWithPreviewUI();
    }
}

// ---- rows

UI::PropertyField& DewarpModuleSyspropSceneController::FieldOf(DewarpProperty property) const {
    return *std::ranges::find(fields_, property, &Row::property)->field;
}

void DewarpModuleSyspropSceneController::SyncFieldFromDewarpModuleSysprop() {
    for (auto& [property, field] : fields_) {
        field->SetLabel(std::string(SyspropName(property)));
        field->SetValue(DewarpModuleSysprop::Instance().config[property]);
    }
}

void DewarpModuleSyspropSceneController::SyncWithPreviewUI() {
    Dewarp::DewarpPreviewUI& preview = *dewarpPreviewUI;
    if (const auto& texture = previewImage->texture)
        preview.width = float(texture->width), preview.height = float(texture->height);
    preview.dewarpEnable = FieldOf(DewarpProperty::UseDewarp).GetValue() == "true";
    // The width stays and the height follows the picture's shape: 1280x720 gives 0.5625, so a
    // width of 640 gets a height of 360.
    const float shape = preview.dewarpEnable ? float(requestHeight) / float(requestWidth)
                                             : float(rawInputHeight) / float(rawInputWidth);
    const float width = preview.GetNode().Area().Size().x;
    preview.GetNode().SetAreaSize({width, width * shape});

    // The argument like only picks the type to read, whole numbers for the radius and offsets.
    // Text that doesn't parse, perhaps half typed, leaves the last good value in the preview.
    const auto read = [this]<class T>(DewarpProperty property, T like, float& value) {
        if (const auto known = FromText(FieldOf(property).GetValue(), like)) value = float(std::get<T>(*known));
    };
    read(DewarpProperty::Pitch, 0.f, preview.pitch);
    read(DewarpProperty::Yaw, 0.f, preview.yaw);
    read(DewarpProperty::Roll, 0.f, preview.roll);
    read(DewarpProperty::Fov, 0.f, preview.fov);
    read(DewarpProperty::FisheyeFov, 0.f, preview.fisheyeFov);
    read(DewarpProperty::Radius, 0, preview.radius);
    read(DewarpProperty::OffsetX, 0, preview.offsetX);
    read(DewarpProperty::OffsetY, 0, preview.offsetY);
}

void DewarpModuleSyspropSceneController::SaveAndApply() {
    DewarpModuleSysprop& module = DewarpModuleSysprop::Instance();
    // Takes in what was typed by hand, which reaches config nowhere else.
    for (auto& [property, field] : fields_) module.config[property] = field->GetValue();
    module.SaveConfig(configLevel);
    module.ApplyIfCapable();
}
void DewarpModuleSyspropSceneController::ResetAndApply() {
    DewarpModuleSysprop& module = DewarpModuleSysprop::Instance();
    module.ClearConfig(configLevel);
    module.ResetDefaultConfig();
    // Has to follow the reset, since it copies from config; the file stays deleted until the next
    // save.
    SyncFieldFromDewarpModuleSysprop();
    module.ApplyIfCapable();
}
void DewarpModuleSyspropSceneController::TogglePanel() {
    for (engine::Node* node : {&dewarpPreviewUI->GetNode(), propertyFieldPanel.Get()})
        node->SetActive(!node->IsActive());
}

// ---- keys

void DewarpModuleSyspropSceneController::HandleKeys() {
    // Counts before the return below, so the wait after a step runs on while somebody else has the
    // keys.
    timer_ = std::max(0., timer_ - engine::Frames().UnscaledDelta());
    if (KeyboardNavigationController::only) return;  // somebody else has the keys
    const engine::Input& input = engine::Inputs();
    if (input.WentDown(Key::Tab)) EditNextField();
    // Letters and arrows belong to the text while one is entered; Tab and Enter work all the same,
    // to move on and to save.
    if (!UiUtils::IsEnteringText()) {
        HandleKeyboardControl(Key::Down, Key::Up, DewarpProperty::Pitch);
        HandleKeyboardControl(Key::Right, Key::Left, DewarpProperty::Yaw);
        HandleKeyboardControl(Key::F, Key::D, DewarpProperty::Fov);
        if (input.WentDown(Key::R)) ResetAndApply();
        if (input.WentDown(Key::P)) TogglePanel();
    }
    if (input.WentDown(Key::Enter) || input.WentDown(Key::KeypadEnter) || input.WentDown(Key::Joystick)) SaveAndApply();
}

void DewarpModuleSyspropSceneController::HandleKeyboardControl(Key decrement, Key increment, DewarpProperty property) {
    // One timer serves all three pairs, so the first held pair steps and the others wait: Up takes
    // a pitch of 5 to 6, then nothing moves for debounceTime. With both keys of a pair held, 5
    // goes to 6 and back to 5.
    if (timer_ > 0) return;
    const auto step = [&](Key key, int change) {
        if (!engine::Inputs().IsHeld(key)) return;
        const auto number = FromText(FieldOf(property).GetValue(), 0);  // it may have been typed since
        const std::string text = engine::ToText(number ? std::get<int>(*number) + change : 0);
        DewarpModuleSysprop::Instance().config[property] = text;
        FieldOf(property).SetValue(text);
        timer_ = debounceTime;
    };
    step(increment, 1);
    step(decrement, -1);
}

void DewarpModuleSyspropSceneController::EditNextField() {
    if (!propertyFieldPanel->IsActive()) return;
    const auto edited = std::ranges::find_if(fields_, [](auto& row) { return row.field->input->IsEditing(); });
    // With no row edited, or the last one, editing goes to the first: of 12 rows, index 11 leads
    // to 0. The test for end() comes first, as nothing may be added to it.
    const bool isLast = edited == fields_.end() || edited + 1 == fields_.end();
    (isLast ? fields_.front() : *(edited + 1)).field->input->SetEditing(true);
}

}  // namespace Lumora
