// Deep copies of nodes, of their components and of everything these list as their fields.
#include <algorithm>
#include <cstring>
#include <stdexcept>

#include "engine/objects/node.h"

namespace engine {
namespace {

// Every original with its copy, so that references inside a tree can point to the copies.
class Twins {
public:
    void Add(const Object& original, Object& copy) { pairs_.emplace_back(&original, &copy); }
    void Sort() { std::sort(pairs_.begin(), pairs_.end()); }
    const std::vector<std::pair<const Object*, Object*>>& Pairs() const { return pairs_; }

    Object* CopyOf(const Object* original) const {  // the object itself when it was not copied
        auto found = std::lower_bound(pairs_.begin(), pairs_.end(), std::pair(original, (Object*)nullptr));
        return found != pairs_.end() && found->first == original ? found->second : const_cast<Object*>(original);
    }

private:
    std::vector<std::pair<const Object*, Object*>> pairs_;
};

class Copier {
public:
    explicit Copier(const Twins& twins) : twins_(twins) {}

    void CopyFields(void* to, const void* from, const FieldList& fields) const {
        for (auto& field : fields.all) Copy(field.In(to), field.In(from), *field.kind);
    }

    void Copy(void* to, const void* from, const Kind& kind) const {
        switch (kind.form) {
            case Kind::Flag:
            case Kind::Integer:
            case Kind::Real:
            case Kind::Choice:
                std::memcpy(to, from, kind.size);
                return;
            case Kind::Text:
                *static_cast<std::string*>(to) = *static_cast<const std::string*>(from);
                return;
            case Kind::Record:
                return CopyFields(to, from, kind.fields());
            case Kind::List:
            case Kind::Maybe:
                return CopyList(to, from, kind);
            case Kind::Set:
            case Kind::Table:
                return CopyEntries(to, from, kind);
            case Kind::Reference:
                kind.set(to, twins_.CopyOf(kind.get(from)), nullptr);
                return;
            case Kind::Owned:
                return CopyOwned(to, from, kind);
            case Kind::Shared:
            case Kind::Address:
                return kind.assign(to, from);
            case Kind::Word:
                if (kind.assign)
                    kind.assign(to, from);
                else
                    kind.fromWord(to, kind.toWord(from));
        }
    }

private:
    void CopyList(void* to, const void* from, const Kind& kind) const {
        auto [first, count] = kind.items(from);
        char* item = static_cast<char*>(kind.resize(to, count));
        for (size_t i = 0; i < count; ++i)
            Copy(item + i * kind.item->size, static_cast<const char*>(first) + i * kind.item->size, *kind.item);
    }
    void CopyEntries(void* to, const void* from, const Kind& kind) const {
        struct Context {
            const Copier& copier;
            void* to;
            const Kind& kind;
        } context{*this, to, kind};
        kind.clear(to);
        kind.each(
            from,
            [](void* data, const void* key, const void* item) {
                auto& [copier, to, kind] = *static_cast<Context*>(data);
                void* copy = kind.entry(to, key);
                if (item) copier.Copy(copy, item, *kind.item);
            },
            &context);
    }
    void CopyOwned(void* to, const void* from, const Kind& kind) const {
        const Object* original = kind.get(from);
        if (original && !original->type) throw std::logic_error("only objects made by Class::Make can be copied");
        std::unique_ptr<Object> copy;
        if (original) {
            copy = original->type->Make();
            CopyFields(copy.get(), original, original->type->Fields());
        }
        kind.set(to, copy.release(), nullptr);
    }

    const Twins& twins_;
};

// Components that are already there are used again.
void CopyObjects(const Node& from, Node& to, Twins& twins) {
    twins.Add(from, to);
    to.source = from.source;
    for (size_t i = 0; i < from.Components().size(); ++i) {
        auto& component = from.Components()[i];
        Component& copy = i < to.Components().size() ? *to.Components()[i] : to.Add(*component->type);
        twins.Add(*component, copy);
    }
    for (auto& child : from.Children()) CopyObjects(*child, to.AddChild(child->name), twins);
}

}  // namespace

// First all objects, then their fields, so that references find the copies.
void CopyTree(const Node& from, Node& to) {
    Twins twins;
    CopyObjects(from, to, twins);
    twins.Sort();
    Copier copier(twins);
    for (auto& [original, copy] : twins.Pairs()) copier.CopyFields(copy, original, original->type->Fields());
}

static void KeepFields(void* object, const FieldList& fields, std::vector<std::shared_ptr<void>>& kept) {
    for (auto& field : fields.all) {
        if (field.kind->take)
            kept.push_back(field.kind->take(field.In(object)));
        else if (field.kind->form == Kind::Record)
            KeepFields(field.In(object), field.kind->fields(), kept);
    }
}

void ReplaceObject(Object& old, const Object& fresh, std::vector<std::shared_ptr<void>>& kept) {
    KeepFields(&old, old.type->Fields(), kept);
    Twins none;
    Copier(none).CopyFields(&old, &fresh, fresh.type->Fields());
}

void ReplaceTree(Node& old, const Node& fresh, std::vector<std::shared_ptr<void>>& kept) {
    for (auto& child : std::exchange(old.children_, {})) kept.push_back(std::move(child));
    auto components = std::exchange(old.components_, {});
    for (auto& wanted : fresh.components_) {
        auto same = [&](auto& component) { return component && component->type == wanted->type; };
        auto found = std::find_if(components.begin(), components.end(), same);
        if (found == components.end()) {
            old.Add(*wanted->type);
        } else {
            KeepFields(found->get(), wanted->type->Fields(), kept);
            old.components_.push_back(std::move(*found));
        }
    }
    for (auto& component : components)
        if (component) kept.push_back(std::move(component));
    CopyTree(fresh, old);
}

Node& Instantiate(const Node& original, Node& parent) {
    auto copy = std::make_unique<Node>(original.name);
    Node& node = *copy;
    CopyTree(original, node);
    parent.Adopt(std::move(copy));
    return node;
}

}  // namespace engine
