// The rows of the developer's panel: a name, and a control for the value or a button that calls an operation.
#pragma once
#include "engine/objects/scene.h"
#include "game/devtools/switches/members.h"

namespace engine {
class Button;
class CanvasGroup;
class Text;
class TextField;
}  // namespace engine
namespace Durazi {
class CheckBoxButton;
class Dropdown;
}  // namespace Durazi

namespace Halix::Dev {

class DebugSettingsRow : public engine::Component {
public:
    engine::Ref<engine::Text> nameLabel;
    void Fields(engine::FieldList&) override;

    const std::string& Label() const;
    void Initialize(const std::string& label);
};

using Choices = std::vector<std::pair<std::string, MemberValue>>;

class DebugSettingsPropertyRow : public DebugSettingsRow {
public:
    engine::Ref<engine::CanvasGroup> control;  // around whatever shows the value
    void Fields(engine::FieldList&) override;

    using DebugSettingsRow::Initialize;
    virtual void Initialize(const std::string& label, const MemberValue& value, const Choices& choices) = 0;
    virtual MemberValue Value() const = 0;  // to write back
    virtual bool Interactable() const;
    virtual void SetInteractable(bool interactable);
    void SetContentWidth(float width);  // in place of its share of the row
};

class DebugSettingsBoolPropertyRow final : public DebugSettingsPropertyRow {
public:
    engine::Ref<Durazi::CheckBoxButton> valueToggle;
    void Fields(engine::FieldList&) override;
    void Initialize(const std::string& label, const MemberValue& value, const Choices& choices) override;
    MemberValue Value() const override;
};

// The first value stands for one without a name.
class DebugSettingsEnumPropertyRow final : public DebugSettingsPropertyRow {
public:
    engine::Ref<Durazi::Dropdown> dropdown;
    void Fields(engine::FieldList&) override;
    void SetEnumType(const engine::EnumTable& constants);
    void Initialize(const std::string& label, const MemberValue& value, const Choices& choices) override;
    MemberValue Value() const override;

private:
    std::vector<int64_t> enumConstants_;
};

// ---- values that are typed, or chosen by name

class DebugSettingsInputFieldBackedPropertyRow : public DebugSettingsPropertyRow {
public:
    engine::Ref<engine::TextField> inputField;
    engine::Ref<Durazi::Dropdown> dropdown;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void Initialize(const std::string& label, const MemberValue& value, const Choices& choices) override;
    MemberValue Value() const override;

protected:
    virtual MemberValue ParseString(const std::string& text) const = 0;  // never fails: see NumberIn
    virtual std::string ToInputString(const MemberValue& value) const = 0;

private:
    std::vector<MemberValue> objectChoices_;
    MemberValue unnamed_;  // what it was, when no choice is called so
};

// 0 where the text is no such number. The point is the decimal sign everywhere.
template <class T>
T NumberIn(std::string_view text);

template <class T>
class DebugSettingsNumberPropertyRow : public DebugSettingsInputFieldBackedPropertyRow {
    MemberValue ParseString(const std::string& text) const override { return NumberIn<T>(text); }
    std::string ToInputString(const MemberValue& value) const override { return engine::ToText(std::get<T>(value)); }
};
class DebugSettingsIntPropertyRow final : public DebugSettingsNumberPropertyRow<int> {};
class DebugSettingsLongPropertyRow final : public DebugSettingsNumberPropertyRow<int64_t> {};
class DebugSettingsFloatPropertyRow final : public DebugSettingsNumberPropertyRow<float> {};
class DebugSettingsDoublePropertyRow final : public DebugSettingsNumberPropertyRow<double> {};

class DebugSettingsStringPropertyRow final : public DebugSettingsInputFieldBackedPropertyRow {
    MemberValue ParseString(const std::string& text) const override { return text; }
    std::string ToInputString(const MemberValue& value) const override { return std::get<std::string>(value); }
};

// "2023/04/01 18:30:00". Anything else is the current time, in UTC.
class DebugSettingsDateTimePropertyRow : public DebugSettingsInputFieldBackedPropertyRow {
protected:
    MemberValue ParseString(const std::string& text) const override;
    std::string ToInputString(const MemberValue& value) const override;
};
class DebugSettingsDateTimeTicksPropertyRow final : public DebugSettingsDateTimePropertyRow {
    MemberValue ParseString(const std::string& text) const override;
    std::string ToInputString(const MemberValue& value) const override;
};

// ---- texts to read and copy

class DebugSettingsTextAreaPropertyRow final : public DebugSettingsPropertyRow {
public:
    engine::Ref<engine::Text> textArea;
    engine::Ref<engine::Button> copyButton;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void SetRows(int rows);
    void Initialize(const std::string& label, const MemberValue& value, const Choices& choices) override;
    MemberValue Value() const override;
    bool Interactable() const override { return false; }
    void SetInteractable(bool) override {}
};

// ---- operations

class DebugSettingsMethodRowArgumentInput final : public engine::Component {
public:
    engine::Ref<engine::TextField> inputField;
    engine::Ref<Durazi::CheckBoxButton> toggle;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    void SetType(const engine::Kind* type);  // null: it isn't needed
    MemberValue Value() const;

private:
    const engine::Kind* type_ = nullptr;
};

class DebugSettingsMethodRow final : public DebugSettingsRow {
public:
    engine::Ref<engine::Button> button;
    engine::Ref<DebugSettingsMethodRowArgumentInput> first, second, third;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    void Initialize(const Member& method);
    engine::Event<std::vector<MemberValue>> onTrigger;  // with the arguments

private:
    void HandleButton();
    engine::Task<> Ask();

    size_t parameterCount_ = 0;
    bool asksFirst_ = false, isAsking_ = false;
};

}  // namespace Halix::Dev
