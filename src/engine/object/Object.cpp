#include "engine/object/Object.h"

#include <deque>
#include <mutex>

#include "engine/base/Errors.h"
#include "engine/object/ObjectMemory.h"

namespace engine {
namespace {

// The `Life` records of all objects. Shared by all games of the process, since references may outlive their game.
class Lives {
public:
    detail::Life* Take(Object* object) {
        std::lock_guard lock(lock_);
        detail::Life* life = idle_;
        if (life) {
            idle_ = life->next;
        } else {
            life = &all_.emplace_back();
        }
        life->object = object;
        return life;
    }

    void GiveBack(detail::Life* life) {
        std::lock_guard lock(lock_);
        life->next = idle_;
        idle_ = life;
    }

private:
    std::mutex lock_;
    std::deque<detail::Life> all_;
    detail::Life* idle_ = nullptr;
};

Lives& AllLives() {
    static auto* lives = new Lives;
    return *lives;
}

}  // namespace

void* Object::operator new(size_t size) { return ObjectMemory::Take(size); }
void Object::operator delete(void* memory, size_t size) { ObjectMemory::GiveBack(memory, size); }

void detail::ThrowDestroyed() { throw ObjectDestroyed(); }

Object::Object() : life_(AllLives().Take(this)) {}

Object::~Object() {
    if (life_->object == this) EndLife();
    AllLives().GiveBack(life_);
}

void Object::EndLife() {
    ++life_->serial;
    life_->object = nullptr;
}

}  // namespace engine
