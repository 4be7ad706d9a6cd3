/*
 * Gives each object a record that references check: construction takes one, InvalidateRefs raises
 * its serial so that earlier references read as dead, and the destructor hands it back for the
 * next object.
 */
#include "engine/object/Object.h"

#include <deque>
#include <mutex>

#include "engine/base/Errors.h"
#include "engine/object/ObjectMemory.h"

namespace engine {
namespace {

// The `RefSlot` records of all objects. Shared by all games of the process, since references may outlive their game.
class RefSlots {
public:
    detail::RefSlot* Acquire(Object* object) {
        std::lock_guard lock(lock_);
        detail::RefSlot* slot = firstFree_;
        if (slot) {
            firstFree_ = slot->next;
        } else {
            slot = &all_.emplace_back();
        }
        slot->object = object;
        return slot;
    }

    void Release(detail::RefSlot* slot) {
        std::lock_guard lock(lock_);
        slot->next = firstFree_;
        firstFree_ = slot;
    }

private:
    std::mutex lock_;
    std::deque<detail::RefSlot> all_;
    detail::RefSlot* firstFree_ = nullptr;
};

RefSlots& AllRefSlots() {
    static auto* slots = new RefSlots;
    return *slots;
}

}  // namespace

void* Object::operator new(size_t size) { return ObjectMemory::Allocate(size); }
void Object::operator delete(void* memory, size_t size) { ObjectMemory::Free(memory, size); }

void detail::ThrowDestroyed() { throw ObjectDestroyed(); }

Object::Object() : refSlot_(AllRefSlots().Acquire(this)) {}

Object::~Object() {
    // Skipped when the references were invalidated before: a second raise of the serial would make
    // a Ref built from this dying object, which takes `serial - 1`, differ from those made while
    // it lived.
    if (refSlot_->object == this) InvalidateRefs();
    AllRefSlots().Release(refSlot_);
}

void Object::InvalidateRefs() {
    ++refSlot_->serial;
    refSlot_->object = nullptr;
}

}  // namespace engine
