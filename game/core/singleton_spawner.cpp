#include "game/core/singleton_spawner.h"

#include "engine/async/service.h"
#include "engine/objects/library.h"

template struct engine::Registered<Durazi::SingletonSpawner>;

namespace Durazi {

using Spawned = std::map<SingletonSpawner::SingletonType, engine::Ref<engine::Node>>;
static Spawned& Singletons() {
    return engine::Service<Spawned>();
}

void SingletonSpawner::Fields(engine::FieldList& f) {
    FIELDS(f, configs, activatePostSpawn, enablePostSpawn);
}

// An error ends it and is logged; then what waits stays asleep.
void SingletonSpawner::OnCreate() {
    for (auto& [type, objectTemplate] : configs) {
        if (Singletons().contains(type)) continue;
        auto original = engine::Content().Load<engine::Node>(objectTemplate.name);
        auto& node = Instantiate(*original, GetNode().GetWorld()->Root());
        node.keep = true;
        Singletons()[type] = node;
    }
    for (auto& node : activatePostSpawn) node->SetActive(true);
    for (auto& component : enablePostSpawn) component->SetEnabled(true);
    GetNode().Destroy();
}

void SingletonSpawner::KillAllSingletons() {
    for (auto& [type, node] : std::exchange(Singletons(), {}))
        if (node) node->Destroy();
}

}  // namespace Durazi
