// Singletons: components and data assets of which the whole game shares one.
#pragma once
#include "engine/base/log.h"
#include "engine/objects/library.h"
#include "engine/objects/scene.h"
#include "game/core/text.h"

namespace Durazi {

// class SfxManager : public Singleton<SfxManager>
// A class that overrides OnCreate or OnDestroy calls the base's first.
template <class T>
class Singleton : public engine::Component {
public:
    static const engine::Ref<T>& Instance() { return sharedInstance; }  // using an absent one throws

    void OnCreate() override {
        sharedInstance = static_cast<T&>(*this);
        engine::LogInfo("Set {0} singleton", FullName<T>());
    }
    void OnDestroy() override {  // clears it also when a newer instance has taken over
        sharedInstance = nullptr;
        engine::LogInfo("Unset {0} singleton", FullName<T>());
    }

private:
    static inline engine::Ref<T> sharedInstance;
};

// class HostedBackendConfig : public SingletonDataAsset<HostedBackendConfig>
// The one file in the content folder that holds this class, loaded at first use.
template <class T>
class SingletonDataAsset : public engine::Object {
public:
    static const T& Instance() {
        if (auto loaded = instance.lock()) return *loaded;  // the content keeps it
        auto all = engine::Content().LoadAll<T>();
        if (all.empty()) throw std::runtime_error("There is no instance of " + FullName<T>() + " in the resources");
        if (all.size() > 1) engine::LogWarning("There are several instances of {0} in the resources", FullName<T>());
        instance = all[0];
        return *all[0];
    }

private:
    static inline std::weak_ptr<const T> instance;
};

}  // namespace Durazi
