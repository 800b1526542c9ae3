// Keeps idle copies of a template, so that what comes and goes all the time isn't built anew.
#pragma once
#include "engine/objects/node.h"

namespace engine {

class NodePool {
public:
    // The copies live below the parent. Of the idle ones it keeps the given number at most.
    NodePool(Asset<Node> original, Node& parent, size_t most)
        : original_(std::move(original)), parent_(parent), most_(most) {}

    Node& Take() {  // active
        while (!idle_.empty()) {
            const Ref<Node> node = idle_.back();
            idle_.pop_back();
            if (!node) continue;
            node->SetActive(true);
            return *node;
        }
        return Instantiate(*original_, *parent_);
    }
    void Return(Node& node) {
        node.SetActive(false);
        if (idle_.size() < most_)
            idle_.push_back(node);
        else
            node.Destroy();
    }
    void Reserve(size_t count) { idle_.reserve(count); }

private:
    Asset<Node> original_;
    Ref<Node> parent_;
    size_t most_;
    std::vector<Ref<Node>> idle_;
};

}  // namespace engine
