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
        auto& instance = Stored();
        if (!instance) instance = engine::Runtime::Current().FindComponent<T>();
        if (!instance) {
            auto* object = engine::Runtime::Current().Create(engine::TypeOf<T>().Name());
            instance = object->template AddComponent<T>();
        }
        return *instance;
    }
    static bool IsInit() { return Stored().Alive(); }

    virtual void Init() {}

    // A second component of this class is destroyed with its whole object. Stored() may be this component already, when
    // Instance() found it before this call.
    void OnCreated() override {
        if (Stored() && Stored().Get() != this) {
            engine::Runtime::Current().Destroy(&Owner());
            return;
        }
        Stored() = static_cast<T*>(this);
        Init();
    }
    void OnQuit() override { Stored() = nullptr; }
    void OnDestroyed() override {
        if (Stored().Get() != this) return;
        log::Info("{0} is gone", engine::TypeOf<T>().Name());
        Stored() = nullptr;
    }

private:
    struct Slot {
        engine::Ref<T> instance;
    };
    static engine::Ref<T>& Stored() { return engine::Shared<Slot>().instance; }
};

}  // namespace QEND
