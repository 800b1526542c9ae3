/*
 * Turns the member tables of one or more records into a list of rows, lets a developer edit,
 * filter and call them, and writes the edits back. Values are read once, when a row is built, and
 * stay in the row's control until UpdateSettings puts them into the records; only then does Save
 * call the save callback. Each row is remembered in rowConfigs_, which both saving and filtering
 * walk. An operation closes the panel first and runs after that, while isClosing_ keeps a second
 * click from starting another. The callbacks have to be set before anything saves or closes.
 */
#include "game/devtools/switches/panel.h"

#include "engine/ui/button.h"
#include "engine/ui/text_field.h"
#include "game/core/plain_text.h"
#include "game/ui/navigation/group_key_responder.h"
#include "game/ui/widgets/small_widgets.h"

template struct engine::Registered<Halix::Dev::DebugSettingsPanel>;

namespace Halix::Dev {

void DebugSettingsPanel::Fields(engine::FieldList& f) {
    FIELDS(f, Optional(saveButton), filterButton, contentRoot, titleObject, filterInputField, boolRowTemplate,
           enumRowTemplate, intRowTemplate, longRowTemplate, floatRowTemplate, doubleRowTemplate, stringRowTemplate,
           dateTimeRowTemplate, dateTimeTicksRowTemplate, textAreaRowTemplate, methodRowTemplate);
}
// Only saveButton may be missing, as Fields marks it Optional; the other references are used
// unchecked.
void DebugSettingsPanel::OnCreate() {
    if (saveButton) saveButton->clicked.Add(*this, [this] { HandleSaveButton(); });
    Durazi::LetKeysOpen(*filterInputField);
    filterButton->clicked.Add(*this, [this] { ToggleFilterInput(); });
    filterInputField->changed.Add(*this, [this] { HandleFilterChange(filterInputField->text); });
}
void DebugSettingsPanel::Initialize(SaveCallback inputSaveCallback, CloseCallback inputCloseCallback) {
    saveCallback_ = std::move(inputSaveCallback);
    closeCallback_ = std::move(inputCloseCallback);
}

// ---- rows

const DebugSettingsPropertyRow& DebugSettingsPanel::TemplateFor(const Member& member) const {
    // The order decides: a Choice type is recognized by its form before the exact types are
    // compared, an int64_t is a date only with DateTimeTicksAttribute, and a type that matches
    // nothing ends as text.
    if (member.type->form == engine::Kind::Choice) return *enumRowTemplate;
    if (member.type == &engine::kind<bool>) return *boolRowTemplate;
    if (member.type == &engine::kind<int>) return *intRowTemplate;
    if (member.type == &engine::kind<float>) return *floatRowTemplate;
    if (member.type == &engine::kind<double>) return *doubleRowTemplate;
    if (member.type == &engine::kind<Durazi::UDateTime>) return *dateTimeRowTemplate;
    if (member.type == &engine::kind<int64_t>) {
        if (member.Get<DateTimeTicksAttribute>()) return *dateTimeTicksRowTemplate;
        return *longRowTemplate;
    }
    if (member.Get<CopyableTextAreaAttribute>()) return *textAreaRowTemplate;
    return *stringRowTemplate;
}

static Choices ChoicesOf(const Member& member) {
    Choices choices;
    if (const auto* numbers = member.Get<IntChoicesAttribute>())
        for (auto& [name, value] : numbers->choiceDatabase.rows) choices.emplace_back(name, value);
    if (const auto* texts = member.Get<StringChoicesAttribute>())
        for (auto& [name, value] : texts->choiceDatabase.rows) choices.emplace_back(name, value);
    return choices;
}

DebugSettingsRow& DebugSettingsPanel::AddPropertyRow(const Member& member, void* target) {
    auto& row = Instantiate(TemplateFor(member), *contentRoot);
    // The constants must be there before Initialize, which looks the value up among them.
    if (auto* choice = dynamic_cast<DebugSettingsEnumPropertyRow*>(&row)) choice->SetEnumType(member.type->choices());
    if (auto* area = dynamic_cast<DebugSettingsTextAreaPropertyRow*>(&row))
        area->SetRows(member.Get<CopyableTextAreaAttribute>()->Rows);
    row.Initialize(member.Label(), member.read(target), ChoicesOf(member));
    row.SetInteractable(bool(member.write));
    if (const auto* width = member.Get<DebugContentWidthAttribute>()) row.SetContentWidth(width->ContentWidth);
    return row;
}

// An operation may end the scene, and with it the panel. So it belongs to the program.
static engine::Task<> InvokeAfter(const engine::Owner&, engine::Task<> closed, std::function<void()> invoke) {
    // The task and the call are taken by value, so they live on in the coroutine after the row
    // that started it is gone.
    co_await closed;
    invoke();
}
DebugSettingsRow& DebugSettingsPanel::AddMethodRow(const Member& member, void* target) {
    auto& row = Instantiate(*methodRowTemplate, *contentRoot);
    row.Initialize(member);
    row.onTrigger.Add(*this, [this, &member, target](const std::vector<MemberValue>& arguments) {
        if (isClosing_) return;
        const bool savesFirst = member.Get<SaveBeforeInvokingAttribute>();
        // CloseSelf is a plain function, so a save is done and isClosing_ is set before the wait
        // begins. The inner lambda copies the arguments and leaves out this, because it runs when
        // the panel is gone.
        InvokeAfter(engine::Program(), CloseSelf(savesFirst), [&member, target, arguments] {
            member.invoke(target, arguments);
        }).Forget();
    });
    return row;
}

void DebugSettingsPanel::AddRows(const std::vector<const Member*>& members, void* target) {
    for (const Member* member : members) {
        auto& row = member->invoke ? AddMethodRow(*member, target) : AddPropertyRow(*member, target);
        // A label "Show Debug FPS" is kept as "showdebugfps".
        std::string filterText = Durazi::StringUtils::ToLower(row.Label());
        std::erase(filterText, ' ');
        rowConfigs_.push_back({member, target, row, std::move(filterText)});
    }
    contentRoot->Get<KeyboardNavigation::GroupKeyResponder>()->ReinitializeWithChildResponders();
}

// ---- saving

void DebugSettingsPanel::UpdateSettings() {
    // The cast holds because a member with a write function gets a property row, as long as it has
    // no invoke function too. Rows hidden by the filter are written as well.
    for (auto& config : rowConfigs_)
        if (config.member->write)
            config.member->write(config.targetObject, static_cast<DebugSettingsPropertyRow&>(*config.row).Value());
}
void DebugSettingsPanel::Save() {
    UpdateSettings();
    saveCallback_();
}
engine::Task<> DebugSettingsPanel::CloseSelf(bool saveSettings) {
    if (saveSettings) Save();
    isClosing_ = true;
    return closeCallback_();
}
void DebugSettingsPanel::HandleSaveButton() {
    if (!isClosing_ && closeCallback_) CloseSelf(true).Forget();  // one that is opened on its own stays
}

// ---- the filter

bool DebugSettingsPanel::ShowFilter() const {
    return filterButton->GetNode().IsActive();
}
void DebugSettingsPanel::SetShowFilter(bool shown) {
    filterButton->GetNode().SetActive(shown);
}
void DebugSettingsPanel::ToggleFilterInput() {
    engine::Node& input = filterInputField->GetNode();
    // Each is flipped by itself, so they take turns only if one starts active and the other
    // inactive.
    titleObject->SetActive(!titleObject->IsActive());
    input.SetActive(!input.IsActive());
    if (input.IsActive()) filterInputField->SetEditing(true);
}
void DebugSettingsPanel::HandleFilterChange(std::string typed) {
    typed = Durazi::StringUtils::ToLower(std::move(typed));
    // "fps" is found inside "showdebugfps"; an empty input is found in every text and shows all
    // rows again.
    for (auto& config : rowConfigs_)
        config.row->GetNode().SetActive(config.filterText.find(typed) != std::string::npos);
}

}  // namespace Halix::Dev
