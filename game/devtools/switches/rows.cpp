/*
 * Shows one member per row and carries its value between a MemberValue and a control on the
 * screen. Initialize fills the control, and Value reads it back when the panel saves, so the
 * control itself holds the edited state. Typed rows share one base that converts through
 * ToInputString and ParseString, or offers a dropdown when the member has named choices. Rows for
 * operations hold up to three argument inputs, and a click collects their values and raises
 * onTrigger, which the panel answers.
 */
#include "game/devtools/switches/rows.h"

#include <charconv>

#include "engine/base/clock.h"
#include "engine/input/input.h"
#include "engine/ui/button.h"
#include "engine/ui/canvas.h"
#include "engine/ui/layout.h"
#include "engine/ui/text.h"
#include "engine/ui/text_field.h"
#include "game/ui/widgets/dropdown.h"
#include "game/ui/widgets/face.h"
#include "game/ui/widgets/small_widgets.h"

// The concrete rows and the argument input are registered; the bases they share are not.
template struct engine::Registered<Halix::Dev::DebugSettingsBoolPropertyRow>;
template struct engine::Registered<Halix::Dev::DebugSettingsEnumPropertyRow>;
template struct engine::Registered<Halix::Dev::DebugSettingsIntPropertyRow>;
template struct engine::Registered<Halix::Dev::DebugSettingsLongPropertyRow>;
template struct engine::Registered<Halix::Dev::DebugSettingsFloatPropertyRow>;
template struct engine::Registered<Halix::Dev::DebugSettingsDoublePropertyRow>;
template struct engine::Registered<Halix::Dev::DebugSettingsStringPropertyRow>;
template struct engine::Registered<Halix::Dev::DebugSettingsDateTimePropertyRow>;
template struct engine::Registered<Halix::Dev::DebugSettingsDateTimeTicksPropertyRow>;
template struct engine::Registered<Halix::Dev::DebugSettingsTextAreaPropertyRow>;
template struct engine::Registered<Halix::Dev::DebugSettingsMethodRowArgumentInput>;
template struct engine::Registered<Halix::Dev::DebugSettingsMethodRow>;

namespace Halix::Dev {

using Durazi::UDateTime;

void DebugSettingsRow::Fields(engine::FieldList& f) {
    FIELDS(f, nameLabel);
}
// The text on screen is the only copy of the label, so this is right only after Initialize. The
// panel builds its filter text from it.
const std::string& DebugSettingsRow::Label() const {
    return nameLabel->text;
}
void DebugSettingsRow::Initialize(const std::string& label) {
    nameLabel->text = label;
}

// Each override calls that of its base first, or the inherited references would be left out of the
// list.
void DebugSettingsPropertyRow::Fields(engine::FieldList& f) {
    DebugSettingsRow::Fields(f);
    FIELDS(f, control);
}
bool DebugSettingsPropertyRow::Interactable() const {
    return control->interactable;
}
void DebugSettingsPropertyRow::SetInteractable(bool interactable) {
    control->interactable = control->blocksRaycasts = interactable;
}
// The width is fixed only together with flexibleWidth 0, as the layout could otherwise stretch the
// control again. The control's node needs a LayoutElement.
void DebugSettingsPropertyRow::SetContentWidth(float width) {
    control->GetNode().size.x = width;
    control->GetNode().Get<engine::LayoutElement>()->flexibleWidth = 0;
}

// ---- choices

void DebugSettingsBoolPropertyRow::Fields(engine::FieldList& f) {
    DebugSettingsPropertyRow::Fields(f);
    FIELDS(f, valueToggle);
}
void DebugSettingsBoolPropertyRow::Initialize(const std::string& label, const MemberValue& value, const Choices&) {
    DebugSettingsRow::Initialize(label);
    valueToggle->SetValue(std::get<bool>(value));
}
MemberValue DebugSettingsBoolPropertyRow::Value() const {
    return valueToggle->GetValue();
}

void DebugSettingsEnumPropertyRow::Fields(engine::FieldList& f) {
    DebugSettingsPropertyRow::Fields(f);
    FIELDS(f, dropdown);
}
// Call it once per row and before Initialize: it appends to enumConstants_, and a place in the
// dropdown must stay the same as the place in that list.
void DebugSettingsEnumPropertyRow::SetEnumType(const engine::EnumTable& constants) {
    std::vector<std::string> names;
    for (auto& [value, name] : constants) {
        enumConstants_.push_back(value);
        names.emplace_back(name);
    }
    dropdown->SetOptions(std::move(names));
}
void DebugSettingsEnumPropertyRow::Initialize(const std::string& label, const MemberValue& value, const Choices&) {
    DebugSettingsRow::Initialize(label);
    // With constants 0, 2 and 5, a value of 5 selects place 2 and Value returns 5 again; a value
    // of 3 isn't found and selects place 0.
    const auto found = std::ranges::find(enumConstants_, std::get<int64_t>(value));
    dropdown->SetValue(found == enumConstants_.end() ? 0 : int(found - enumConstants_.begin()));
}
MemberValue DebugSettingsEnumPropertyRow::Value() const {
    // Throws if nothing is selected, since a negative place becomes a huge size_t.
    return enumConstants_.at(size_t(dropdown->value));
}

// ---- typed values

void DebugSettingsInputFieldBackedPropertyRow::Fields(engine::FieldList& f) {
    DebugSettingsPropertyRow::Fields(f);
    FIELDS(f, inputField, dropdown);
}
void DebugSettingsInputFieldBackedPropertyRow::OnCreate() {
    Durazi::LetKeysOpen(*inputField);
}
// Either the field or the dropdown is active, never both. Value makes the same distinction by
// looking at objectChoices_, which stays empty for a typed value.
void DebugSettingsInputFieldBackedPropertyRow::Initialize(const std::string& label, const MemberValue& value,
                                                          const Choices& choices) {
    DebugSettingsRow::Initialize(label);
    inputField->GetNode().SetActive(choices.empty());
    dropdown->GetNode().SetActive(!choices.empty());
    if (choices.empty()) {
        inputField->text = ToInputString(value);
        return;
    }
    std::vector<std::string> names;
    for (auto& [name, choice] : choices) {
        names.push_back(name);
        objectChoices_.push_back(choice);
    }
    // Two MemberValues are equal only if they hold the same type as well as the same value, so the
    // choices must have the member's own type.
    const auto chosen = std::ranges::find(objectChoices_, value);
    unnamed_ = value;
    dropdown->SetOptions(std::move(names));
    dropdown->SetValue(chosen == objectChoices_.end() ? -1 : int(chosen - objectChoices_.begin()));
}
// With choices 0 and 1 and a stored 7, the dropdown is set to -1 and this returns 7 until somebody
// picks a name. An untouched row thus doesn't change the member.
MemberValue DebugSettingsInputFieldBackedPropertyRow::Value() const {
    if (objectChoices_.empty()) return ParseString(inputField->text);
    return dropdown->value < 0 ? unnamed_ : objectChoices_.at(size_t(dropdown->value));
}

template <class T>
T NumberIn(std::string_view text) {
    // For " +42 " begin is 1 and three characters remain, "+42". If there are only blanks, begin
    // is the size and the length wraps around to a huge number, which substr cuts to an empty
    // text.
    const size_t begin = std::min(text.find_first_not_of(" \t"), text.size());
    text = text.substr(begin, text.find_last_not_of(" \t") + 1 - begin);
    // from_chars doesn't accept a leading plus sign.
    if (text.starts_with('+')) text.remove_prefix(1);
    T number{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // The whole text must be used up, so "12px" gives 0, and so does "1.5" as an int. A number too
    // large for T, such as 3000000000 for a 32-bit int, also gives 0 and isn't clamped.
    return error == std::errc() && end == text.data() + text.size() ? number : T{};
}
// The header only declares the template, so a further number type needs a line here or it won't
// link.
template int NumberIn<int>(std::string_view);
template int64_t NumberIn<int64_t>(std::string_view);
template float NumberIn<float>(std::string_view);
template double NumberIn<double>(std::string_view);

MemberValue DebugSettingsDateTimePropertyRow::ParseString(const std::string& text) const {
    constexpr std::string_view pattern = "0000/00/00 00:00:00";
    const auto fits = [](char letter, char place) {
        return place == '0' ? letter >= '0' && letter <= '9' : letter == place;
    };
    std::string date = text;
    std::ranges::replace(date, '/', '-');
    UDateTime moment;
    // The pattern wants every digit and separator in its place: "2023/4/1 18:30:00" is too short
    // and gives the current time. Whether the numbers make a real date is left to SetDateTime,
    // which gets the text with dashes.
    if (std::ranges::equal(text, pattern, fits) && moment.SetDateTime(date)) return moment;
    return UDateTime{engine::CurrentClock().UtcTicks()};
}
std::string DebugSettingsDateTimePropertyRow::ToInputString(const MemberValue& value) const {
    std::string text = std::get<UDateTime>(value).dateTime();
    std::ranges::replace(text, '-', '/');
    // Without a point, find returns npos and the whole text stays. Since untouched rows are saved
    // too, a fraction of a second is lost on saving.
    return text.substr(0, text.find('.'));  // without parts of a second
}
MemberValue DebugSettingsDateTimeTicksPropertyRow::ParseString(const std::string& text) const {
    // The base is named explicitly, as a plain ParseString would call this override again without
    // end. The ticks are stored because the member is an int64_t.
    return std::get<UDateTime>(DebugSettingsDateTimePropertyRow::ParseString(text)).ticks;
}
std::string DebugSettingsDateTimeTicksPropertyRow::ToInputString(const MemberValue& value) const {
    return DebugSettingsDateTimePropertyRow::ToInputString(UDateTime{std::get<int64_t>(value)});
}

// ---- texts

void DebugSettingsTextAreaPropertyRow::Fields(engine::FieldList& f) {
    DebugSettingsPropertyRow::Fields(f);
    FIELDS(f, textArea, copyButton);
}
void DebugSettingsTextAreaPropertyRow::OnCreate() {
    copyButton->clicked.Add(*this, [this] { engine::Inputs().SetClipboard(textArea->text); });
}
void DebugSettingsTextAreaPropertyRow::SetRows(int rows) {
    using Area = CopyableTextAreaAttribute;
    // Five rows make 5 * PerRowHeight + RowHeightOffset; the width isn't touched.
    control->GetNode().size.y = float(rows) * Area::PerRowHeight + Area::RowHeightOffset;
}
void DebugSettingsTextAreaPropertyRow::Initialize(const std::string& label, const MemberValue& value, const Choices&) {
    DebugSettingsRow::Initialize(label);
    textArea->text = std::get<std::string>(value);
}
MemberValue DebugSettingsTextAreaPropertyRow::Value() const {
    return textArea->text;
}

// ---- operations

void DebugSettingsMethodRowArgumentInput::Fields(engine::FieldList& f) {
    FIELDS(f, inputField, toggle);
}
void DebugSettingsMethodRowArgumentInput::OnCreate() {
    Durazi::LetKeysOpen(*inputField);
}
void DebugSettingsMethodRowArgumentInput::SetType(const engine::Kind* type) {
    type_ = type;
    // A null type hides the whole input, whatever the two lines below set inside it.
    GetNode().SetActive(type);
    toggle->GetNode().SetActive(type == &engine::kind<bool>);
    inputField->GetNode().SetActive(type != &engine::kind<bool>);
}
MemberValue DebugSettingsMethodRowArgumentInput::Value() const {
    if (type_ == &engine::kind<bool>) return toggle->GetValue();
    if (type_ == &engine::kind<int>) return NumberIn<int>(inputField->text);
    if (type_ == &engine::kind<float>) return NumberIn<float>(inputField->text);
    if (type_ == &engine::kind<double>) return NumberIn<double>(inputField->text);
    // Text, and also any type without a branch above, so a parameter of a new type needs its own
    // branch.
    return inputField->text;
}

void DebugSettingsMethodRow::Fields(engine::FieldList& f) {
    DebugSettingsRow::Fields(f);
    FIELDS(f, button, first, second, third);
}
void DebugSettingsMethodRow::OnCreate() {
    button->clicked.Add(*this, [this] { HandleButton(); });
}
void DebugSettingsMethodRow::Initialize(const Member& method) {
    DebugSettingsRow::Initialize(method.Label());
    parameterCount_ = method.parameters.size();
    asksFirst_ = method.Get<AskFirstAttribute>();
    size_t place = 0;
    // SetFrameRate has one int parameter: the first input gets that type, the other two get null
    // and are hidden. A fourth parameter would have no input.
    for (auto& input : {first, second, third}) {
        input->SetType(place < parameterCount_ ? method.parameters[place] : nullptr);
        ++place;
    }
}
// Opens a window of three seconds in which the next click counts as the confirmation. HandleButton
// doesn't start it again while isAsking_ is set, so before holds the real caption and never
// "Sure?". The wait is unscaled, so a changed game speed doesn't alter it.
engine::Task<> DebugSettingsMethodRow::Ask() {
    const engine::Ref<engine::Text> text = button->GetNode().Get<Durazi::Face>()->textLabel;
    const std::string before = std::exchange(text->text, "Sure?");
    isAsking_ = true;
    co_await engine::UnscaledSeconds(3);
    isAsking_ = false;
    text->text = before;
}
void DebugSettingsMethodRow::HandleButton() {
    if (asksFirst_ && !isAsking_) return Ask().Forget();
    std::vector<MemberValue> arguments;
    // Reads the inputs in parameter order and stops at parameterCount_, so hidden inputs add
    // nothing.
    for (auto& input : {first, second, third})
        if (arguments.size() < parameterCount_) arguments.push_back(input->Value());
    onTrigger.Raise(std::move(arguments));
}

}  // namespace Halix::Dev
