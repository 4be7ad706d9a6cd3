// The base of a component that exists once in a game: `class CoreEntry : public SingletonComponent<CoreEntry>`.
#pragma once

#include "core/Log.h"
#include "engine/object/Runtime.h"

namespace QEND {

template <class T>
class SingletonComponent : public engine::Component {
public:
    static void Describe(engine::Type<SingletonComponent>& type) {
        type.template Base<engine::Component>()
            .StaticProperty("Instance", &SingletonComponent::Instance)
            .StaticProperty("IsInit", &SingletonComponent::IsInit)
            .Method("Init", &SingletonComponent::Init);
    }

    // Returns the living component, else an active one from a loaded scene, else a new one on an object of its own.
    static T& Instance() {
        auto& instance = InstanceRef();
        if (!instance) instance = engine::Runtime::Current().FindComponent<T>();
        if (!instance) {
            auto* object = engine::Runtime::Current().Create(engine::TypeOf<T>().Name());
            instance = object->template AddComponent<T>();
        }
        return *instance;
    }
    static bool IsInit() { return InstanceRef().Alive(); }

    virtual void Init() {}

    // A second component of this class is destroyed with its whole object. InstanceRef() may be this component already,
    // when Instance() found it before this call.
    void OnCreated() override {
        if (InstanceRef() && InstanceRef().Get() != this) {
            engine::Runtime::Current().Destroy(&Owner());
            return;
        }
        InstanceRef() = static_cast<T*>(this);
        Init();
    }
    void OnQuit() override { InstanceRef() = nullptr; }
    void OnDestroyed() override {
        if (InstanceRef().Get() != this) return;
        log::Info("{0} is gone", engine::TypeOf<T>().Name());
        InstanceRef() = nullptr;
    }

private:
    struct Slot {
        engine::Ref<T> instance;
    };
    static engine::Ref<T>& InstanceRef() { return engine::Shared<Slot>().instance; }
};

}  // namespace QEND
