/*
 * Turns the tip of a piece of equipment into the text of a chat link and back. Serialize writes
 * the members one after another into a buffer of limited size, compresses the bytes with LZ4 and
 * encodes them as Base64; Deserialize undoes these steps in reverse. The bytes carry no names or
 * tags, so both methods must go through the same members in the same order and with the same
 * widths. A MsgError leaves Serialize, while Deserialize turns it, like a CodecError, into false.
 */
#include "data/EquipTipInfo.h"

#include <array>

#include "engine/codec/Base64.h"
#include "engine/codec/CodecError.h"
#include "net/MsgError.h"
#include "net/NetReadBuffer.h"
#include "net/NetWriteBuffer.h"
#include "net/PacketUtil.h"

namespace QEND {
namespace {

int32_t Size(const auto& list) { return static_cast<int32_t>(list.size()); }

// Writes 1 and then the record, or just 0 for a null one, so that UnpackOptional knows whether a
// record follows.
template <class T>
void PackOptional(NetWriteBuffer& buffer, const engine::Ptr<T>& record) {
    buffer.WriteInt32(record ? 1 : 0);
    if (record) record->Pack(buffer);
}

template <class T>
engine::Ptr<T> UnpackOptional(NetReadBuffer& buffer) {
    if (buffer.ReadInt32() == 0) return nullptr;
    auto record = engine::New<T>();
    record->Uppack(buffer);
    return record;
}

// Another player wrote the count. Nothing is reserved for it: reading ends where the bytes do.
void ReadCounted(NetReadBuffer& buffer, auto&& readEntry) {
    for (int32_t left = buffer.ReadInt32(); left > 0; --left) readEntry();
}

// try_emplace leaves an existing entry as it is and reports it, so a repeated key makes
// Deserialize return false instead of losing an entry silently.
void AddUnique(auto& map, const auto& key, auto value) {
    if (!map.try_emplace(key, std::move(value)).second) throw MsgError("one key stands twice in a link");
}

}  // namespace

void EquipTipInfo::Describe(engine::Type<EquipTipInfo>& type) {
    using Tip = EquipTipInfo;
    type.Constructor()
        .Methods<&Tip::Serialize, &Tip::Deserialize>()
        .ScriptOnlyFields<&Tip::itemInfo, &Tip::attrInfo, &Tip::isWear, &Tip::equipPosList, &Tip::groupId,
                          &Tip::isActive, &Tip::activeGroupLevel, &Tip::activeGroupCount, &Tip::equipGroupPosList,
                          &Tip::equipGroupListCount, &Tip::groupLevels, &Tip::posInfo, &Tip::stoneList,
                          &Tip::stoneListCount>();
}

std::string EquipTipInfo::Serialize() const {
    if (!itemInfo) throw MsgError("a link without an item");
    NetWriteBuffer body(MaxUnpackedBytes);
    itemInfo->Pack(body);
    PackOptional(body, attrInfo);
    for (int32_t value : {isWear, groupId, isActive, activeGroupLevel, activeGroupCount}) body.WriteInt32(value);
    // The flag keeps a missing list apart from an empty one: missing is 0, empty is 1 and then a
    // count of 0.
    body.WriteInt32(equipPosList ? 1 : 0);
    if (equipPosList) {
        body.WriteInt32(Size(*equipPosList));
        for (int64_t uid : *equipPosList) body.WriteInt64(uid);
    }
    body.WriteInt32(equipGroupPosList ? 1 : 0);
    if (equipGroupPosList) {
        body.WriteInt32(Size(*equipGroupPosList));
        for (const auto& [uid, pos] : *equipGroupPosList) {
            body.WriteInt64(uid);
            body.WriteInt32(pos);
        }
    }
    body.WriteInt32(equipGroupListCount);
    body.WriteInt32(Size(groupLevels));
    for (auto [level, count] : groupLevels) {
        body.WriteInt32(level);
        body.WriteInt32(count);
    }
    PackOptional(body, posInfo);
    body.WriteInt32(stoneListCount);
    body.WriteInt32(Size(stoneList));
    // The key is not written, as Deserialize takes it from the gem's own UID.
    for (const auto& [uid, stone] : stoneList) {
        // The count is already written and no flag stands before a gem, so a null one cannot be
        // skipped.
        if (!stone) throw MsgError("a link with a gem that is gone");
        stone->Pack(body);
    }
    return engine::EncodeBase64(PacketUtil::compress_lz4(body.Written()));
}

// Texts above 4096 characters are refused before decoding; 2048 bytes make 2732 characters in
// Base64, which leaves room for what LZ4 adds.
bool EquipTipInfo::Deserialize(const std::string& text) try {
    // Even a block that does not compress at all is hardly longer than its content.
    if (text.size() > 2 * MaxUnpackedBytes) return false;
    std::array<uint8_t, MaxUnpackedBytes> bytes;
    const int32_t size = PacketUtil::uncompress_lz4(engine::DecodeBase64(text), bytes);
    // The view ends after the unpacked bytes, because the rest of the array was never filled.
    NetReadBuffer body({bytes.data(), static_cast<size_t>(size)});
    itemInfo = engine::New<ItemInfo>();
    itemInfo->Uppack(body);
    attrInfo = UnpackOptional<EquipAttInfo>(body);
    for (int32_t* value : {&isWear, &groupId, &isActive, &activeGroupLevel, &activeGroupCount})
        *value = body.ReadInt32();
    equipPosList.reset();
    if (body.ReadInt32() != 0) {
        equipPosList.emplace();
        ReadCounted(body, [&] { equipPosList->push_back(body.ReadInt64()); });
    }
    equipGroupPosList.reset();
    if (body.ReadInt32() != 0) {
        equipGroupPosList.emplace();
        ReadCounted(body, [&] {
            // The key is read in a statement of its own, since C++ does not fix the order in which
            // the arguments of one call are evaluated.
            const int64_t uid = body.ReadInt64();
            AddUnique(*equipGroupPosList, uid, body.ReadInt32());
        });
    }
    equipGroupListCount = body.ReadInt32();
    groupLevels.clear();
    ReadCounted(body, [&] {
        const int32_t level = body.ReadInt32();
        AddUnique(groupLevels, level, body.ReadInt32());
    });
    posInfo = UnpackOptional<EquipPosInfo>(body);
    stoneListCount = body.ReadInt32();
    stoneList.clear();
    ReadCounted(body, [&] {
        auto stone = engine::New<ItemInfo>();
        stone->Uppack(body);
        AddUnique(stoneList, stone->UID, stone);
    });
    return true;
} catch (const engine::CodecError&) {
    return false;
} catch (const MsgError&) {
    return false;
}

}  // namespace QEND
