// Everything that is alive, and the order in which it is called.
#pragma once
#include <array>

#include "engine/async/frame_loop.h"
#include "engine/objects/node.h"

namespace engine {

class World : public Owner {
public:
    explicit World(FrameLoop& loop);
    ~World() override;
    Node& Root() { return *root_; }

    // At the end of the frame: destroys what is not kept, then creates the scene. Of several scenes the last one wins.
    Task<Ref<Node>> Load(Asset<Node> scene);

private:
    friend class Component;
    friend class Node;
    using Hook = void (Component::*)();
    struct Call {
        int order;
        uint32_t serial;
        Component* component;
        bool operator<(const Call& other) const {
            return order != other.order ? order < other.order : serial < other.serial;
        }
    };
    // The components that want one kind of per-frame call, and those that join before the next one.
    struct CallList {
        std::vector<Call> calls, added;
        void Merge();
    };
    struct SceneChange {
        Asset<Node> scene;
        TaskSource<Ref<Node>> done;
    };

    void Guard(Component&, const char* what, Hook);  // an exception ends this callback only
    void Run(Component&);
    void Stop(Component&);
    void List(Component&);
    void StartAll();
    void CallAll(Component::Call, Hook);

    void EndFrame();
    void DestroyScene();  // all that is not kept
    void DestroyAll();
    void TellEnd(Node&);
    void ForgetStopped();

    std::unique_ptr<Node> root_;
    std::array<CallList, 3> lists_;  // by Component::Call
    std::vector<Ref<Component>> toStart_;
    std::vector<Ref<Node>> toDestroy_;
    std::vector<SceneChange> toLoad_;
    uint32_t serial_ = 0;
};

}  // namespace engine
