// tools/dewarp: compares the picture that the camera straightens with a simulation of it, and edits the properties of
// both. The simulation follows at once, the camera when they are applied.
#pragma once
#include <atomic>

#include "game/devtools/tools/dewarp_module_sysprop.h"
#include "game/devtools/tools/dewarp_preview.h"

namespace engine {
class Button;
}

namespace Lumora {

class HalixCamera;
namespace UI {
class PropertyField;
}

class DewarpModuleSyspropSceneController final : public engine::Component {
public:
    engine::Ref<engine::Node> propertyFieldContainer, propertyFieldPanel;
    engine::Asset<UI::PropertyField> propertyFieldPrefab;
    engine::Ref<Dewarp::DewarpPreviewUI> dewarpPreviewUI;
    engine::Ref<engine::RawImage> previewImage;  // what the camera shows
    engine::Ref<engine::Text> status;
    engine::Ref<engine::Button> applyButton, resetButton, panelButton;
    DewarpModuleSysprop::ConfigLevel configLevel = DewarpModuleSysprop::ConfigLevel::Game;
    int requestWidth = 1280, requestHeight = 720, fps = 30;  // of the straight pictures
    int rawInputWidth = 1440, rawInputHeight = 1080;
    float debounceTime = .01f;  // seconds between two steps of a held key
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnStart() override;
    void OnUpdate() override;

    void SaveAndApply();
    void ResetAndApply();
    void TogglePanel();

private:
    enum class State { Init, AcquiredRaw, Ready };
    struct Row {
        DewarpProperty property;
        engine::Ref<UI::PropertyField> field;
    };
    UI::PropertyField& FieldOf(DewarpProperty property) const;
    void SyncFieldFromDewarpModuleSysprop();
    void SyncWithPreviewUI();
    void CreateCamera(int width, int height);
    void AcquireRaw();
    void HandleKeys();
    void HandleKeyboardControl(engine::Key decrement, engine::Key increment, DewarpProperty property);
    void EditNextField();

    std::vector<Row> fields_;
    std::atomic<int> frameCount_ = 0;  // pictures of this camera; its thread counts them
    std::unique_ptr<HalixCamera> halixCamera_;
    State curState_ = State::Init;
    double timer_ = 0;  // seconds until the next step
};

}  // namespace Lumora
