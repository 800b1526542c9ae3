// The drawer's page "Tracking": the options of the tracking library, a row each. What is edited counts once it is
// saved.
#pragma once
#include "game/devtools/diagnostics/navigation_drawer.h"
#include "game/tracking/debug_fields.h"

namespace engine {
class TextField;
}
namespace Durazi {
class CheckBoxButton;
class Dropdown;
}  // namespace Durazi

namespace Lumora::UI {

// Each kind of row has another control for the value.
class DebugFieldRow : public engine::Component {
public:
    engine::Ref<engine::Text> fieldTitle, persistButtonText;
    engine::Ref<engine::Button> persistButton;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    void Hook(DebugField& field);  // it must outlive the row
    void Initialize();             // shows what the field has; edits are lost
    void UpdateDebugField();

protected:
    virtual void ShowValue() = 0;
    const DebugMember& GetMember() const { return *field_->memberInfo; }
    DebugValue value_;

private:
    void ShowPersist();
    DebugField* field_ = nullptr;
    bool persist_ = false;
};

class DebugBoolRow final : public DebugFieldRow {
public:
    engine::Ref<Durazi::CheckBoxButton> toggle;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

private:
    void ShowValue() override;
};

// A number or a text.
class DebugInputRow final : public DebugFieldRow {
public:
    engine::Ref<engine::TextField> inputField;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

private:
    void ShowValue() override;
    void TakeText();
};

// A number that is chosen by name.
class DebugDropdownRow final : public DebugFieldRow {
public:
    engine::Ref<Durazi::Dropdown> dropdown;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

private:
    void ShowValue() override;
};

class DebugFieldPage final : public Page {
public:
    engine::Ref<engine::Node> content;
    engine::Ref<engine::Button> saveButton, resetAllButton;
    engine::Asset<DebugFieldRow> boolRowTemplate, inputRowTemplate, dropdownRowTemplate;
    void Fields(engine::FieldList&) override;
    void OnRegister(NavigationDrawerController& drawer) override;
    void OnPresent() override;

private:
    void Save();
    void ResetAll();
    std::vector<engine::Ref<DebugFieldRow>> debugRows_;
};

// A text field with its name, for tools.
class PropertyField final : public engine::Component {
public:
    engine::Ref<engine::Text> label;
    engine::Ref<engine::TextField> input;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    const std::string& GetLabel() const;
    void SetLabel(std::string text);
    const std::string& GetValue() const;
    void SetValue(std::string text);
};

}  // namespace Lumora::UI
