// A choice among texts: a button that shows the chosen one and opens a list of all.
#pragma once
#include <functional>

#include "engine/ui/pointer.h"
#include "game/ui/navigation/keyboard_navigation_controller.h"

namespace engine {
class Button;
class Text;
}  // namespace engine

namespace Durazi {

class Face;

// The open list. It lies over the whole canvas and has all keys, until somebody chooses, Escape or a press elsewhere.
class DropdownList final : public engine::Component, public engine::SelectHandler {
public:
    engine::Asset<Face> optionTemplate;  // with a button
    void Fields(engine::FieldList&) override;
    void OnDisable() override;

    void Show(const engine::Node& below, const std::vector<std::string>& options, int value,
              std::function<void(int)> choose);
    void Close();

private:
    void OnSelect() override {}
    void OnDeselect() override { GetNode().Destroy(); }
    void PlaceBeside(const engine::Node& node);

    engine::Ref<Halix::KeyboardNavigation::KeyboardNavigationController> keys_, keysBefore_;
};

class Dropdown final : public engine::Component {
public:
    engine::Ref<engine::Button> button;
    engine::Ref<engine::Text> label;
    engine::Asset<DropdownList> listTemplate;
    std::vector<std::string> options;
    int value = 0;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnDisable() override;

    void SetOptions(std::vector<std::string> texts);
    void SetValue(int index);  // tells nobody
    engine::Event<int> ValueChangedByUser;

private:
    void Open();
    engine::Ref<DropdownList> list_;
};

}  // namespace Durazi
