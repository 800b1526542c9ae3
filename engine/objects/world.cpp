#include "engine/objects/world.h"

#include <algorithm>
#include <stdexcept>

namespace engine {

World::World(FrameLoop& loop) : root_(std::make_unique<Node>("world")) {
    root_->Enter(this);
    root_->Refresh();
    loop.stageBegins.Add(*this, [this] { StartAll(); });
    loop.On(Stage::FixedStep).Add(*this, [this] { CallAll(Component::Call::FixedUpdate, &Component::OnFixedUpdate); });
    loop.On(Stage::Update).Add(*this, [this] { CallAll(Component::Call::Update, &Component::OnUpdate); });
    loop.On(Stage::LateUpdate).Add(*this, [this] { CallAll(Component::Call::LateUpdate, &Component::OnLateUpdate); });
    loop.On(Stage::EndOfFrame).Add(*this, [this] { EndFrame(); });
}
World::~World() {
    EndOwned();
    DestroyScene();  // first: at its end it may still want what outlives scenes
    root_->Destroy();
    DestroyAll();
}

// ---- calls

void World::Guard(Component& component, const char* what, Hook hook) {
    try {
        (component.*hook)();
    } catch (...) {
        onError(component.Describe() + ", " + what, std::current_exception());
    }
}

void World::Run(Component& component) {
    if (!std::exchange(component.created_, true)) Guard(component, "OnCreate", &Component::OnCreate);
    if (component.running_ || !component.enabled_ || !component.node_->activeInTree_) return;
    component.running_ = true;
    Guard(component, "OnEnable", &Component::OnEnable);
    if (component.started_)
        List(component);
    else
        toStart_.push_back(component);
}
void World::Stop(Component& component) {
    if (std::exchange(component.running_, false)) Guard(component, "OnDisable", &Component::OnDisable);
}
void World::StartAll() {
    for (size_t i = 0; i < toStart_.size(); ++i) {  // a start may add more
        Component* component = toStart_[i].Get();
        if (!component || component->started_ || !component->running_) continue;
        component->started_ = true;
        Guard(*component, "OnStart", &Component::OnStart);
        if (component->running_) List(*component);
    }
    toStart_.clear();
}

void World::List(Component& component) {
    uint8_t missing = component.type->hooks & ~component.listed_;
    for (size_t i = 0; i < lists_.size(); ++i)
        if (missing & 1 << i) lists_[i].added.push_back({component.type->order, ++serial_, &component});
    component.listed_ |= missing;
}
void World::CallList::Merge() {
    if (added.empty()) return;
    std::sort(added.begin(), added.end());
    auto middle = calls.insert(calls.end(), added.begin(), added.end());
    std::inplace_merge(calls.begin(), middle, calls.end());
    added.clear();
}
void World::CallAll(Component::Call kind, Hook hook) {
    StartAll();
    CallList& list = lists_[size_t(kind)];
    list.Merge();
    for (auto& call : list.calls)
        if (call.component->running_) call.component->Guard(kind, [&] { (call.component->*hook)(); });
}

// ---- the end of the frame

Task<Ref<Node>> World::Load(Asset<Node> scene) {
    if (!scene) throw std::invalid_argument("there is no scene to load");
    toLoad_.push_back({std::move(scene), {}});
    return toLoad_.back().done.GetTask();
}
void World::EndFrame() {
    auto changes = std::exchange(toLoad_, {});
    if (changes.empty()) return DestroyAll();
    DestroyScene();
    changes.back().done.Set(Ref<Node>(Instantiate(*changes.back().scene, *root_)));
}
void World::DestroyScene() {
    for (auto& child : root_->children_)
        if (!child->keep) child->Destroy();
    DestroyAll();
}

// The order matters: the hooks still find everything as it was; then whatever the doomed objects own ends, while their
// members are still there; then nobody can reach them any more; and only then their memory goes.
void World::DestroyAll() {
    while (!toDestroy_.empty()) {  // hooks may destroy more
        auto doomed = std::exchange(toDestroy_, {});
        std::erase_if(doomed, [](auto& node) { return !node; });  // went with its parent
        for (auto& node : doomed) TellEnd(*node);

        std::erase_if(doomed, [](auto& node) { return node->GoesWithParent(); });
        std::vector<Node*> tops;
        for (auto& node : doomed) tops.push_back(node.Get());
        for (Node* node : tops) node->EndTree();
        for (Node* node : tops) node->RetireTree();
        ForgetStopped();
        for (Node* node : tops) {
            if (node->parent_)
                std::erase_if(node->parent_->children_, [&](auto& child) { return child.get() == node; });
            else
                root_.reset();
        }
    }
}

// OnDisable and OnDestroy of the whole tree.
void World::TellEnd(Node& node) {
    node.SetActive(false);
    std::vector<Ref<Component>> components;  // hooks may change the tree
    node.Walk(true, [&](Component& component) { components.push_back(component); });
    for (auto& component : components)
        if (std::exchange(component->created_, false)) Guard(*component, "OnDestroy", &Component::OnDestroy);
}

void World::ForgetStopped() {
    for (size_t i = 0; i < lists_.size(); ++i) {
        auto forget = [&](const Call& call) {
            if (!call.component->running_) call.component->listed_ &= ~(1 << i);
            return !call.component->running_;
        };
        std::erase_if(lists_[i].calls, forget);
        std::erase_if(lists_[i].added, forget);
    }
}

}  // namespace engine
