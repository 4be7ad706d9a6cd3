// The base of scene objects and components: things that live in a running game, may be destroyed while others refer to
// them, and are described by their class.
#pragma once

#include <cstddef>
#include <utility>

#include "engine/object/Ref.h"

namespace engine {

class TypeInfo;

class Object {
public:
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;
    virtual ~Object();

    const TypeInfo& GetType() const { return *type_; }

    // Objects of one size stand side by side, so that a frame that goes through thousands of them reads memory in
    // order.
    static void* operator new(size_t size);
    static void operator delete(void* memory, size_t size);

    // As a method, where one is asked for: a function that takes the object first.
    template <auto function, class... A>
    void Call(A... arguments) {
        function(*this, std::move(arguments)...);
    }

protected:
    Object();

    // From now on every reference reads as none; the memory goes later.
    void EndLife();

private:
    template <class T>
    friend class Ref;
    friend class Runtime;
    friend class SceneObject;

    detail::Life* life_;
    const TypeInfo* type_ = nullptr;
};

}  // namespace engine
