#include "engine/diagnostics/Memory.h"

#include <malloc.h>
#include <unistd.h>

#include <fstream>

#include "engine/object/ObjectMemory.h"
#include "engine/object/SceneObject.h"

namespace engine {
namespace {

size_t OwnSize(const Object& object) { return ObjectMemory::SizeOf(dynamic_cast<const void*>(&object)); }

}  // namespace

Memory Memory::Now() {
    Memory memory;
    size_t program = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> program >> resident;
    memory.reserved = resident * static_cast<size_t>(sysconf(_SC_PAGESIZE));
    struct mallinfo2 heap = mallinfo2();
    memory.heap = heap.arena + heap.hblkhd;
    memory.heapUsed = heap.uordblks + heap.hblkhd;
    memory.unused = heap.fordblks;
    return memory;
}

size_t OwnMemorySizeOf(const Asset& asset) {
    // Assets lie on the heap, which knows the size of each.
    return malloc_usable_size(const_cast<void*>(dynamic_cast<const void*>(&asset))) + asset.ContentSize();
}

size_t OwnMemorySizeOf(const SceneObject& object) {
    size_t size = OwnSize(object);
    for (const Component* component : object.Components()) size += OwnSize(*component);
    return size;
}

}  // namespace engine
