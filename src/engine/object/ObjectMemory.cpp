#include "engine/object/ObjectMemory.h"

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
void* ObjectMemory::Allocate(size_t size) { return ::operator new(size); }
void ObjectMemory::Free(void* memory, size_t) { ::operator delete(memory); }
size_t ObjectMemory::SizeOf(const void* memory) { return malloc_usable_size(const_cast<void*>(memory)); }
#else
namespace {

constexpr size_t cacheLineSize = 64, blockSize = 64 * 1024;

// The head of a piece of memory that is divided into slots of one size. Its address is a multiple of `blockSize`; the
// slots follow behind its first line.
struct Block {
    size_t slot;  // how many bytes each slot has
};

struct FreeSlot {
    FreeSlot* next;
};

// All slots of one size.
struct SizeClass {
    FreeSlot* idle = nullptr;
    std::byte* next = nullptr;  // the rest of the last block
    size_t left = 0;
};

struct AllSizes {
    std::mutex lock;
    std::vector<SizeClass> classes;  // the index is the number of lines that each slot has
};

AllSizes& Sizes() {
    static auto* sizes = new AllSizes;
    return *sizes;
}

size_t Lines(size_t size) { return (size + cacheLineSize - 1) / cacheLineSize; }

}  // namespace

void* ObjectMemory::Allocate(size_t size) {
    AllSizes& sizes = Sizes();
    std::lock_guard lock(sizes.lock);
    const size_t lines = Lines(size), slot = lines * cacheLineSize;
    if (lines >= sizes.classes.size()) sizes.classes.resize(lines + 1);
    SizeClass& slots = sizes.classes[lines];
    if (slots.idle) return std::exchange(slots.idle, slots.idle->next);
    if (slots.left == 0) {
        slots.left = std::max<size_t>((blockSize - cacheLineSize) / slot, 1);
        void* memory = ::operator new(cacheLineSize + slots.left * slot, std::align_val_t(blockSize));
        new (memory) Block{slot};
        slots.next = static_cast<std::byte*>(memory) + cacheLineSize;
    }
    --slots.left;
    return std::exchange(slots.next, slots.next + slot);
}

void ObjectMemory::Free(void* memory, size_t size) {
    AllSizes& sizes = Sizes();
    std::lock_guard lock(sizes.lock);
    SizeClass& slots = sizes.classes[Lines(size)];
    slots.idle = new (memory) FreeSlot{slots.idle};
}

size_t ObjectMemory::SizeOf(const void* memory) {
    return reinterpret_cast<const Block*>(reinterpret_cast<uintptr_t>(memory) & ~uintptr_t{blockSize - 1})->slot;
}
#endif

}  // namespace engine
