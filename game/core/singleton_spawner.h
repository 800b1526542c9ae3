// Makes the services that live as long as the program, before whatever needs them in a scene wakes up.
#pragma once
#include "engine/objects/scene.h"

namespace Durazi {

class SingletonSpawner final : public engine::Component {
public:
    enum class SingletonType { StartUp, Common };
    struct SingletonConfig {
        SingletonType type = SingletonType::StartUp;
        engine::Address<engine::Node> objectTemplate;
        void Fields(engine::FieldList& f) { FIELDS(f, type, objectTemplate); }
    };

    // Each type is made once, by the first spawner that lists it, and survives scene loads.
    std::vector<SingletonConfig> configs;
    std::vector<engine::Ref<engine::Node>> activatePostSpawn;
    std::vector<engine::Ref<engine::Component>> enablePostSpawn;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    // For a fresh start: the next scene's spawner makes them all again.
    static void KillAllSingletons();
};

}  // namespace Durazi
