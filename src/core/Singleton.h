// Services with one instance: plain ones, and components on a scene object of their own.
#pragma once

#include <memory>
#include <string>

#include "engine/Engine.h"

namespace Kestrel {

// Made on first use. Shared, because scripts may hold it.
template <class T>
class Singleton {
public:
    static const std::shared_ptr<T>& Instance() {
        static const auto instance = std::make_shared<T>();
        return instance;
    }

protected:
    Singleton() = default;
};

// T is the component's class itself; its scene object survives scene loads. Awake must not ask for the
// instance.
template <class T>
class PersistentSingleton : public engine::Component {
public:
    static engine::Ref<T> Instance() {
        CheckInstance();
        return instance;
    }
    static bool InstanceExisted() { return bool(instance); }
    static void CheckInstance() {
        if (instance) return;
        auto object = engine::SceneObject::Create(std::string(T::Info.ShortName()));
        auto created = object->template AddComponent<T>();
        engine::Current().KeepOnSceneLoad(object);
        instance = created;
    }

    void OnDestroy() override { instance = nullptr; }
    void OnApplicationQuit() override {
        if (instance) engine::DestroyImmediate(&instance->Owner());
    }

private:
    static inline engine::Ref<T> instance;
};

}  // namespace Kestrel

namespace QelEngine {

using Kestrel::Singleton;

}  // namespace QelEngine
