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
    detail::RefSlot* Take(Object* object) {
        std::lock_guard lock(lock_);
        detail::RefSlot* life = idle_;
        if (life) {
            idle_ = life->next;
        } else {
            life = &all_.emplace_back();
        }
        life->object = object;
        return life;
    }

    void GiveBack(detail::RefSlot* life) {
        std::lock_guard lock(lock_);
        life->next = idle_;
        idle_ = life;
    }

private:
    std::mutex lock_;
    std::deque<detail::RefSlot> all_;
    detail::RefSlot* idle_ = nullptr;
};

RefSlots& AllRefSlots() {
    static auto* lives = new RefSlots;
    return *lives;
}

}  // namespace

void* Object::operator new(size_t size) { return ObjectMemory::Allocate(size); }
void Object::operator delete(void* memory, size_t size) { ObjectMemory::Free(memory, size); }

void detail::ThrowDestroyed() { throw ObjectDestroyed(); }

Object::Object() : refSlot_(AllRefSlots().Take(this)) {}

Object::~Object() {
    if (refSlot_->object == this) InvalidateRefs();
    AllRefSlots().GiveBack(refSlot_);
}

void Object::InvalidateRefs() {
    ++refSlot_->serial;
    refSlot_->object = nullptr;
}

}  // namespace engine
