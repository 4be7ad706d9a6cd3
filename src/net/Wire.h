// Packs and unpacks counted lists, texts and slots for the generated records. A count is a field of its own: the sender
// sets it, and the record packs it. Before memory is reserved for a received count, it is compared with the rest of the
// body.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "net/FixedText.h"
#include "net/MsgError.h"
#include "net/NetReadBuffer.h"
#include "net/NetWriteBuffer.h"

namespace QEND::wire {

// Returns the number of elements to read; 0 for a negative count. Fails with MsgError when so many elements, of at
// least `minElementSize` bytes each, don't fit the rest of the message.
size_t CheckedCount(const NetReadBuffer& buffer, int64_t count, size_t minElementSize);
// Returns the number of elements to write; 0 for a negative count. Fails with MsgError when the list has fewer.
size_t CheckedCount(int64_t count, size_t available);

// Reads the name of a player, a guild or a team. Other players choose it, so "<" is replaced: it could begin markup in
// the texts that show the name.
void LoadName(const uint8_t* from, FixedText<32>& escapedName);

void UnpackTextBytes(NetReadBuffer& buffer, int64_t count, std::string& text);
void PackTextBytes(NetWriteBuffer& buffer, const std::string& text);

template <class T>
void UnpackNumbers(NetReadBuffer& buffer, int64_t count, std::vector<T>& numbers) {
    numbers.resize(CheckedCount(buffer, count, sizeof(T)));
    size_t size = numbers.size() * sizeof(T);
    if (size) std::memcpy(numbers.data(), buffer.Take(size), size);
}

template <class T>
void PackNumbers(NetWriteBuffer& buffer, int64_t count, const std::vector<T>& numbers) {
    size_t size = CheckedCount(count, numbers.size()) * sizeof(T);
    if (size) std::memcpy(buffer.Take(size), numbers.data(), size);
}

template <class T>
void UnpackList(NetReadBuffer& buffer, int64_t count, size_t minElementSize, std::vector<engine::Ptr<T>>& list) {
    size_t length = CheckedCount(buffer, count, minElementSize);
    list.clear();
    list.reserve(length);
    while (list.size() < length) {
        list.push_back(engine::New<T>());
        list.back()->unpack(buffer);
    }
}

// Writes the first `count` records of a list. Fails with MsgError when there are fewer, or when one of them is null.
template <class T>
void PackList(NetWriteBuffer& buffer, int64_t count, const std::vector<engine::Ptr<T>>& list) {
    size_t size = CheckedCount(count, list.size());
    for (size_t i = 0; i < size; ++i) {
        if (!list[i]) throw MsgError("a list holds none where a record belongs");
        list[i]->pack(buffer);
    }
}

template <class T, size_t N>
void UnpackSlots(NetReadBuffer& buffer, std::array<engine::Ptr<T>, N>& slots) {
    for (auto& slot : slots) {
        slot = engine::New<T>();
        slot->unpack(buffer);
    }
}

// Writes a null slot as a new record, so UnpackSlots leaves none empty.
template <class T, size_t N>
void PackSlots(NetWriteBuffer& buffer, const std::array<engine::Ptr<T>, N>& slots) {
    for (const auto& slot : slots) {
        if (slot)
            slot->pack(buffer);
        else
            T().pack(buffer);
    }
}

}  // namespace QEND::wire
