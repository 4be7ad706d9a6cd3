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

    // Objects of the same size lie side by side, so that a frame that goes through thousands of them reads memory in
    // order.
    static void* operator new(size_t size);
    static void operator delete(void* memory, size_t size);

    // Makes a method out of a free function that takes the object first, for callers that need a method:
    // `&Object::Call<function, Argument>`.
    template <auto function, class... A>
    void Call(A... arguments) {
        function(*this, std::move(arguments)...);
    }

protected:
    Object();

    // From now on, all references to this object read as none. Its memory is freed later.
    void InvalidateRefs();

private:
    template <class T>
    friend class Ref;
    friend class Runtime;
    friend class SceneObject;

    detail::RefSlot* refSlot_;
    const TypeInfo* type_ = nullptr;
};

}  // namespace engine
