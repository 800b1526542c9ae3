#include "game/devtools/tools/dewarp_preview.h"

#include "engine/base/format.h"
#include "engine/ui/text.h"
#include "game/devtools/tools/dewarp_module_sysprop.h"
#include "game/tracking/debug_fields.h"

template struct engine::Registered<Lumora::Dewarp::DewarpPreviewUI>;
template struct engine::Registered<Lumora::Dewarp::SimulationWindow>;

namespace Lumora::Dewarp {

// ---- a preview

void DewarpPreviewUI::Fields(engine::FieldList& f) {
    FIELDS(f, dewarpEnable);
    FisheyeProjection::Fields(f);
}

void DewarpPreviewUI::OnCreate() {
    material_ = std::make_shared<engine::Material>("Dewarp");
    GetImage().material = material_;
    SetTexture(GetImage().texture);
}

void DewarpPreviewUI::SetTexture(engine::Asset<engine::Texture> texture) {
    GetImage().SetEnabled(texture != nullptr);
    GetImage().texture = std::move(texture);
}

void DewarpPreviewUI::OnLateUpdate() {
    const std::pair<const char*, float> values[] = {{"_Enable", dewarpEnable},
                                                    {"_Width", width},
                                                    {"_Height", height},
                                                    {"_Radius", radius},
                                                    {"_Pitch", pitch},
                                                    {"_Yaw", yaw},
                                                    {"_Roll", roll},
                                                    {"_Fov", fov},
                                                    {"_Zoom", zoom},
                                                    {"_FisheyeFov", fisheyeFov},
                                                    {"_OffsetX", offsetX},
                                                    {"_OffsetY", offsetY},
                                                    {"_InputWidth", inputWidth},
                                                    {"_InputHeight", inputHeight}};
    for (auto& [name, value] : values) material_->values[name] = engine::vec4(value);
}

// ---- a window

void SimulationWindow::Fields(engine::FieldList& f) {
    FisheyeProjection::Fields(f);
    FIELDS(f, dewarpPreviews, fovText, pitchText, yawText);
}

// The lens of a console's camera is known.
void SimulationWindow::OnStart() {
    if (!FindFisheyeCamera()) return;
    auto& config = DewarpModuleSysprop::Instance().config;
    const std::pair<DewarpProperty, float&> values[] = {{DewarpProperty::OffsetX, offsetX},
                                                        {DewarpProperty::OffsetY, offsetY},
                                                        {DewarpProperty::Radius, radius},
                                                        {DewarpProperty::Fov, fov}};
    for (auto& [property, value] : values)
        if (const auto known = FromText(config[property], value)) value = std::get<float>(*known);
}

void SimulationWindow::OnLateUpdate() {
    fovText->text = engine::Format("Fov: {0}", int(fov));
    pitchText->text = engine::Format("Pitch: {0}", int(pitch));
    yawText->text = engine::Format("Yaw: {0}", int(yaw));
    for (auto& preview : dewarpPreviews) {
        static_cast<FisheyeProjection&>(*preview) = *this;
        if (texture) preview->SetTexture(texture);
    }
}

}  // namespace Lumora::Dewarp
