// Lists whose cells are components: each shows one item, and all of a list share a context.
//     class FriendCell final : public ListCell<Friend, FriendContext> {
//         void UpdateContent(const Friend&) override; ...
//     };
//     class FriendList final : public ListView<Friend, FriendContext> {};
// Designers give the list its `cell`, a template with such a component on its top node.
#pragma once
#include "engine/ui/pooled_list.h"

namespace engine {

template <class Item, class Context>
class ListView;

template <class Item, class Context>
class ListCell : public Component {
public:
    virtual void SetContext(Context& context) { context_ = &context; }
    virtual void Initialize() {}                  // once, when it has its context
    virtual void UpdateContent(const Item&) = 0;  // it gets another item, or its item has changed
    virtual void UpdatePosition(float) {}         // of its middle: 0 at the begin of the window, 1 at the end

    int Index() const { return index_; }
    Context& GetContext() const {
        static Context nobodys;  // of a cell that is opened on its own
        return context_ ? *context_ : nobodys;
    }

private:
    friend class ListView<Item, Context>;
    Context* context_ = nullptr;
    int index_ = -1;
};

template <class Item, class Context>
class ListView : public PooledList {
public:
    Context context;

    void UpdateContents(std::vector<Item> items) {
        items_ = std::move(items);
        Show(int(items_.size()), nullptr);
    }
    const std::vector<Item>& Items() const { return items_; }

protected:
    using Cell = ListCell<Item, Context>;
    void FillCell(Node& node, int index) override {
        auto& cell = *node.Get<Cell>();
        if (!cell.context_) {
            cell.SetContext(context);
            cell.Initialize();
        }
        cell.index_ = index;
        cell.UpdateContent(items_[size_t(index)]);
    }
    void PlaceCell(Node& node, float place) override { node.Get<Cell>()->UpdatePosition(place); }

private:
    std::vector<Item> items_;
};

}  // namespace engine
