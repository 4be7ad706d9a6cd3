#include "engine/object/Object.h"

#include <algorithm>
#include <deque>
#include <mutex>
#include <new>
#include <utility>
#include <vector>

#include "engine/base/Errors.h"

namespace engine {
namespace {

// Shared by all games of the process, since references may outlive their game.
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

#ifndef __SANITIZE_ADDRESS__
// Memory for objects, in whole lines of the processor's cache. What one leaves the next of its size gets.
class Rooms {
public:
    static constexpr size_t line = 64;

    void* Take(size_t size) {
        std::lock_guard lock(lock_);
        const size_t lines = (size + line - 1) / line;
        if (lines >= kinds_.size()) kinds_.resize(lines + 1);
        Kind& kind = kinds_[lines];
        if (kind.idle) return std::exchange(kind.idle, kind.idle->next);
        if (kind.left == 0) {
            kind.left = std::max<size_t>(blockSize / (lines * line), 1);
            kind.next = static_cast<std::byte*>(::operator new(kind.left* lines* line, std::align_val_t(line)));
        }
        --kind.left;
        return std::exchange(kind.next, kind.next + lines * line);
    }
    void GiveBack(void* memory, size_t size) {
        std::lock_guard lock(lock_);
        Kind& kind = kinds_[(size + line - 1) / line];
        kind.idle = new (memory) Idle{kind.idle};
    }

private:
    static constexpr size_t blockSize = 64 * 1024;
    struct Idle {
        Idle* next;
    };
    struct Kind {
        Idle* idle = nullptr;
        std::byte* next = nullptr;  // the rest of the last block
        size_t left = 0;
    };
    std::mutex lock_;
    std::vector<Kind> kinds_;  // by their number of lines
};

Rooms& AllRooms() {
    static auto* rooms = new Rooms;
    return *rooms;
}
#endif

}  // namespace

#ifdef __SANITIZE_ADDRESS__
void* Object::operator new(size_t size) { return ::operator new(size); }
void Object::operator delete(void* memory, size_t) { ::operator delete(memory); }
#else
void* Object::operator new(size_t size) { return AllRooms().Take(size); }
void Object::operator delete(void* memory, size_t size) { AllRooms().GiveBack(memory, size); }
#endif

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
