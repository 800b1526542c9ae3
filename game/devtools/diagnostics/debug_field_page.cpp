#include "game/devtools/diagnostics/debug_field_page.h"

#include "engine/base/log.h"
#include "engine/ui/button.h"
#include "engine/ui/text.h"
#include "engine/ui/text_field.h"
#include "game/ui/widgets/dropdown.h"
#include "game/ui/widgets/small_widgets.h"

template struct engine::Registered<Lumora::UI::DebugBoolRow>;
template struct engine::Registered<Lumora::UI::DebugInputRow>;
template struct engine::Registered<Lumora::UI::DebugDropdownRow>;
template struct engine::Registered<Lumora::UI::DebugFieldPage>;
template struct engine::Registered<Lumora::UI::PropertyField>;

namespace Lumora::UI {

// ---- a row

void DebugFieldRow::Fields(engine::FieldList& f) {
    FIELDS(f, fieldTitle, persistButtonText, persistButton);
}
void DebugFieldRow::OnCreate() {
    persistButton->clicked.Add(*this, [this] {
        persist_ = !persist_;
        ShowPersist();
    });
}

void DebugFieldRow::Hook(DebugField& field) {
    field_ = &field;
    fieldTitle->text = field.fieldName;
    Initialize();
}
void DebugFieldRow::Initialize() {
    value_ = field_->GetValue().value_or(field_->defaultValue);
    persist_ = field_->persist;
    ShowValue();
    ShowPersist();
}
void DebugFieldRow::UpdateDebugField() {
    field_->SetValue(value_);
    field_->persist = persist_;
}
void DebugFieldRow::ShowPersist() {
    persistButtonText->text = persist_ ? "Persisted" : "Not Persist";
    persistButtonText->color = persist_ ? engine::vec4(0, 1, 0, 1) : engine::vec4(1, 0, 0, 1);
}

// ---- its controls

void DebugBoolRow::Fields(engine::FieldList& f) {
    DebugFieldRow::Fields(f);
    FIELDS(f, toggle);
}
void DebugBoolRow::OnCreate() {
    DebugFieldRow::OnCreate();
    toggle->ValueChangedByUser.Add(*this, [this](bool isOn) { value_ = isOn; });
}
void DebugBoolRow::ShowValue() {
    toggle->SetValue(std::get<bool>(value_));
}

void DebugInputRow::Fields(engine::FieldList& f) {
    DebugFieldRow::Fields(f);
    FIELDS(f, inputField);
}
void DebugInputRow::OnCreate() {
    DebugFieldRow::OnCreate();
    Durazi::LetKeysOpen(*inputField);
    inputField->editingEnded.Add(*this, [this] { TakeText(); });
}
void DebugInputRow::ShowValue() {
    inputField->text = ToText(value_);
}
void DebugInputRow::TakeText() {
    if (const auto value = FromText(inputField->text, value_)) {
        value_ = *value;
        return;
    }
    engine::LogError("Invalid Input {0}", inputField->text);
    ShowValue();
}

void DebugDropdownRow::Fields(engine::FieldList& f) {
    DebugFieldRow::Fields(f);
    FIELDS(f, dropdown);
}
void DebugDropdownRow::OnCreate() {
    DebugFieldRow::OnCreate();
    dropdown->ValueChangedByUser.Add(*this,
                                     [this](int index) { value_ = GetMember().choices.rows[size_t(index)].second; });
}
void DebugDropdownRow::ShowValue() {
    const auto& rows = GetMember().choices.rows;
    std::vector<std::string> names;
    for (auto& [name, value] : rows) names.push_back(name);
    dropdown->SetOptions(std::move(names));
    const auto chosen = std::ranges::find(rows, std::get<int>(value_), &std::pair<std::string, int>::second);
    dropdown->SetValue(int(chosen - rows.begin()));
}

// ---- the page

void DebugFieldPage::Fields(engine::FieldList& f) {
    Page::Fields(f);
    FIELDS(f, content, saveButton, resetAllButton, boolRowTemplate, inputRowTemplate, dropdownRowTemplate);
}

void DebugFieldPage::OnRegister(NavigationDrawerController& drawer) {
    Page::OnRegister(drawer);
    for (DebugField& field : DebugFieldManager::Shared().GetDebugFields()) {
        const auto& original = std::holds_alternative<bool>(field.defaultValue) ? boolRowTemplate
                               : field.memberInfo->choices.rows.empty()         ? inputRowTemplate
                                                                                : dropdownRowTemplate;
        DebugFieldRow& row = Instantiate(*original, *content);
        row.Hook(field);
        debugRows_.push_back(row);
    }
    saveButton->clicked.Add(*this, [this] { Save(); });
    resetAllButton->clicked.Add(*this, [this] { ResetAll(); });
}

void DebugFieldPage::OnPresent() {
    for (auto& row : debugRows_) row->Initialize();
    Page::OnPresent();
}

void DebugFieldPage::Save() {
    for (auto& row : debugRows_) row->UpdateDebugField();
    DebugFieldManager::Shared().Save();
    drawer_->Pop();
}

void DebugFieldPage::ResetAll() {
    DebugFieldManager::Shared().ResetToDefault();
    DebugFieldManager::Shared().Save();
    drawer_->Pop();
}

// ---- for tools

void PropertyField::Fields(engine::FieldList& f) {
    FIELDS(f, label, input);
}
void PropertyField::OnCreate() {
    Durazi::LetKeysOpen(*input);
}
const std::string& PropertyField::GetLabel() const {
    return label->text;
}
void PropertyField::SetLabel(std::string text) {
    label->text = std::move(text);
}
const std::string& PropertyField::GetValue() const {
    return input->text;
}
void PropertyField::SetValue(std::string text) {
    input->text = std::move(text);
}

}  // namespace Lumora::UI
