// A list of everything that one or more records let a developer see, set and call. Which members there are and how they
// look says their table, see members.h.
#pragma once
#include "game/devtools/switches/rows.h"

namespace Halix::Dev {

class DebugSettingsPanel final : public engine::Component {
public:
    engine::Ref<engine::Button> saveButton, filterButton;
    engine::Ref<engine::Node> contentRoot, titleObject;  // the title makes room for the filter
    engine::Ref<engine::TextField> filterInputField;
    engine::Asset<DebugSettingsBoolPropertyRow> boolRowTemplate;
    engine::Asset<DebugSettingsEnumPropertyRow> enumRowTemplate;
    engine::Asset<DebugSettingsIntPropertyRow> intRowTemplate;
    engine::Asset<DebugSettingsLongPropertyRow> longRowTemplate;
    engine::Asset<DebugSettingsFloatPropertyRow> floatRowTemplate;
    engine::Asset<DebugSettingsDoublePropertyRow> doubleRowTemplate;
    engine::Asset<DebugSettingsStringPropertyRow> stringRowTemplate;
    engine::Asset<DebugSettingsDateTimePropertyRow> dateTimeRowTemplate;
    engine::Asset<DebugSettingsDateTimeTicksPropertyRow> dateTimeTicksRowTemplate;
    engine::Asset<DebugSettingsTextAreaPropertyRow> textAreaRowTemplate;
    engine::Asset<DebugSettingsMethodRow> methodRowTemplate;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    using SaveCallback = std::function<void()>;
    using CloseCallback = std::function<engine::Task<>()>;  // ends when the panel is gone
    void Initialize(SaveCallback inputSaveCallback, CloseCallback inputCloseCallback);
    template <class T>
    void Initialize(T& settings, SaveCallback inputSaveCallback, CloseCallback inputCloseCallback,
                    int minVisibilityLevel) {
        Initialize(std::move(inputSaveCallback), std::move(inputCloseCallback));
        PopulateRows(settings, minVisibilityLevel);
    }
    // Adds the members of a record below those that are there. It must outlive the panel and the operations that the
    // panel has begun.
    template <class T>
    void PopulateRows(T& target, int minVisibilityLevel) {
        AddRows(MembersOf<T>().Sorted(minVisibilityLevel), &target);
    }

    bool ShowFilter() const;
    void SetShowFilter(bool shown);
    void Save();
    void UpdateSettings();  // writes all rows back, also those that nobody has touched
    engine::Task<> CloseSelf(bool saveSettings);
    void HandleSaveButton();
    void ToggleFilterInput();
    void HandleFilterChange(std::string typed);

private:
    struct RowConfig {
        const Member* member;
        void* targetObject;
        engine::Ref<DebugSettingsRow> row;
        std::string filterText;  // the label in lower case, without spaces
    };
    void AddRows(const std::vector<const Member*>& members, void* target);
    DebugSettingsRow& AddPropertyRow(const Member& member, void* target);
    DebugSettingsRow& AddMethodRow(const Member& member, void* target);
    const DebugSettingsPropertyRow& TemplateFor(const Member& member) const;

    std::vector<RowConfig> rowConfigs_;
    SaveCallback saveCallback_;
    CloseCallback closeCallback_;
    bool isClosing_ = false;
};

}  // namespace Halix::Dev
