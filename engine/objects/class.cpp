#include "engine/objects/class.h"

#include <stdexcept>
#include <string>
#include <unordered_map>

#include "engine/objects/node.h"

namespace engine {

static std::vector<const Class*>& Registry() {
    static std::vector<const Class*> classes;  // filled before main
    return classes;
}
void RegisterClass(const Class& c) {
    Registry().push_back(&c);
}
size_t Class::NextNumber() {
    static size_t count = 0;
    return count++;
}
const std::vector<const Class*>& Class::All() {
    return Registry();
}

const Class* Class::Find(std::string_view name) {
    static const auto classes = [] {
        std::unordered_map<std::string_view, const Class*> byName;
        for (auto* c : All())
            if (!byName.emplace(c->name, c).second)
                throw std::logic_error("two classes are called " + std::string(c->name));
        return byName;
    }();
    auto found = classes.find(name);
    return found == classes.end() ? nullptr : found->second;
}

std::unique_ptr<Object> Class::Make() const {
    std::unique_ptr<Object> object(construct());
    object->type = this;
    return object;
}

// Fields are told by a sample, since only an object knows where its members are.
const FieldList& Class::Fields() const {
    if (!known) {
        std::unique_ptr<Object> sample = Make();
        auto fields = std::make_unique<FieldList>(sample.get());
        sample->Fields(*fields);
        if (isComponent && !fields->Find("enabled"))
            (*fields)("enabled", static_cast<Component*>(sample.get())->enabled_);
        known = std::move(fields);
    }
    return *known;
}

}  // namespace engine
