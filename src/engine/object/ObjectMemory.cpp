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
    size_t slotSize;
};

struct FreeSlot {
    FreeSlot* next;
};

// All slots of one size.
struct SizeClass {
    FreeSlot* firstFree = nullptr;
    std::byte* nextUnused = nullptr;  // the rest of the last block
    size_t slotsLeft = 0;
};

struct AllSizes {
    std::mutex lock;
    std::vector<SizeClass> classes;  // the index is the number of lines that each slot has
};

AllSizes& Sizes() {
    static auto* sizes = new AllSizes;
    return *sizes;
}

size_t CountCacheLines(size_t size) { return (size + cacheLineSize - 1) / cacheLineSize; }

}  // namespace

void* ObjectMemory::Allocate(size_t size) {
    AllSizes& sizes = Sizes();
    std::lock_guard lock(sizes.lock);
    const size_t lines = CountCacheLines(size), slotSize = lines * cacheLineSize;
    if (lines >= sizes.classes.size()) sizes.classes.resize(lines + 1);
    SizeClass& slots = sizes.classes[lines];
    if (slots.firstFree) return std::exchange(slots.firstFree, slots.firstFree->next);
    if (slots.slotsLeft == 0) {
        slots.slotsLeft = std::max<size_t>((blockSize - cacheLineSize) / slotSize, 1);
        void* memory = ::operator new(cacheLineSize + slots.slotsLeft * slotSize, std::align_val_t(blockSize));
        new (memory) Block{slotSize};
        slots.nextUnused = static_cast<std::byte*>(memory) + cacheLineSize;
    }
    --slots.slotsLeft;
    return std::exchange(slots.nextUnused, slots.nextUnused + slotSize);
}

void ObjectMemory::Free(void* memory, size_t size) {
    AllSizes& sizes = Sizes();
    std::lock_guard lock(sizes.lock);
    SizeClass& slots = sizes.classes[CountCacheLines(size)];
    slots.firstFree = new (memory) FreeSlot{slots.firstFree};
}

size_t ObjectMemory::SizeOf(const void* memory) {
    return reinterpret_cast<const Block*>(reinterpret_cast<uintptr_t>(memory) & ~uintptr_t{blockSize - 1})->slotSize;
}
#endif

}  // namespace engine
