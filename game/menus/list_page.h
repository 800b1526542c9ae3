// A page that is one list: rows with a picture, two lines of text and something to do.
#pragma once
#include "engine/objects/scene.h"
#include "game/ui/navigation/group_key_responder.h"

namespace engine {
class Image;
class Shape;
class Text;
class Texture;
}  // namespace engine

namespace Durazi {

class ListPageRow final : public engine::Component {
public:
    struct Content {
        engine::Asset<engine::Texture> picture = nullptr;
        std::string title = {}, detail = {};
        engine::Asset<engine::Texture> actionIcon = nullptr;  // may be absent
        std::string action = {};
        bool isOpen = false;  // the player can do it now
    };
    engine::Ref<engine::Image> picture, actionIcon;
    engine::Ref<engine::Text> title, detail, actionLabel;
    engine::Ref<engine::Shape> action;
    engine::vec4 openColor{1}, closedColor{1};  // of the action's ground
    void Fields(engine::FieldList&) override;

    void Show(const Content& content);
};

class ListPage final : public engine::Component {
public:
    struct Row {
        std::function<ListPageRow::Content()> content;
        std::function<engine::Task<>()> press;  // only while the row is open, and while no other does something
    };
    engine::Asset<ListPageRow> rowTemplate;
    engine::Ref<Halix::KeyboardNavigation::AbstractGroupKeyResponder> rows;
    void Fields(engine::FieldList&) override;

    void SetRows(std::vector<Row> newRows, int firstFocus = 0);
    void Refresh();  // all rows tell their content anew

private:
    engine::Task<> Press(size_t index);

    std::vector<Row> rows_;
    std::vector<engine::Ref<ListPageRow>> shown_;
    bool isBusy_ = false;
};

}  // namespace Durazi
