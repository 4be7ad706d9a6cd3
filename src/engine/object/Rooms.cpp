#include "engine/object/Rooms.h"

#include <algorithm>
#include <cstdint>
#include <mutex>
#include <new>
#include <utility>
#include <vector>

#ifdef __SANITIZE_ADDRESS__
#include <malloc.h>
#endif

namespace engine {

#ifdef __SANITIZE_ADDRESS__
// The sanitizer finds the use of freed objects only if each object has its own memory.
void* Rooms::Take(size_t size) { return ::operator new(size); }
void Rooms::GiveBack(void* memory, size_t) { ::operator delete(memory); }
size_t Rooms::SizeOf(const void* memory) { return malloc_usable_size(const_cast<void*>(memory)); }
#else
namespace {

constexpr size_t line = 64, blockSize = 64 * 1024;

// The head of a piece of memory that is divided into rooms of one size. Its address is a multiple of `blockSize`; the
// rooms follow behind its first line.
struct Block {
    size_t room;  // how many bytes each room has
};

struct Idle {
    Idle* next;
};

// All rooms of one size.
struct Row {
    Idle* idle = nullptr;
    std::byte* next = nullptr;  // the rest of the last block
    size_t left = 0;
};

struct House {
    std::mutex lock;
    std::vector<Row> rows;  // the index is the number of lines that each room has
};

House& AllRooms() {
    static auto* house = new House;
    return *house;
}

size_t Lines(size_t size) { return (size + line - 1) / line; }

}  // namespace

void* Rooms::Take(size_t size) {
    House& house = AllRooms();
    std::lock_guard lock(house.lock);
    const size_t lines = Lines(size), room = lines * line;
    if (lines >= house.rows.size()) house.rows.resize(lines + 1);
    Row& row = house.rows[lines];
    if (row.idle) return std::exchange(row.idle, row.idle->next);
    if (row.left == 0) {
        row.left = std::max<size_t>((blockSize - line) / room, 1);
        void* memory = ::operator new(line + row.left * room, std::align_val_t(blockSize));
        new (memory) Block{room};
        row.next = static_cast<std::byte*>(memory) + line;
    }
    --row.left;
    return std::exchange(row.next, row.next + room);
}

void Rooms::GiveBack(void* memory, size_t size) {
    House& house = AllRooms();
    std::lock_guard lock(house.lock);
    Row& row = house.rows[Lines(size)];
    row.idle = new (memory) Idle{row.idle};
}

size_t Rooms::SizeOf(const void* memory) {
    return reinterpret_cast<const Block*>(reinterpret_cast<uintptr_t>(memory) & ~uintptr_t{blockSize - 1})->room;
}
#endif

}  // namespace engine
