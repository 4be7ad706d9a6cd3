/*
 * Holds the values of equipment slots and pieces, and moves them between server messages, scripts
 * and links. The Update methods copy from messages into a record, either replacing its lists of
 * attributes or merging single entries into them. Pack and Uppack write and read a record as a
 * plain sequence without field names, so both must handle the same values in the same order. The
 * tables of member pointers give both directions one shared order for the plain numbers.
 */
#include "data/EquipRecords.h"

#include <algorithm>

#include "engine/base/Find.h"
#include "net/NetReadBuffer.h"
#include "net/NetWriteBuffer.h"
#include "net/msg/EquipGrowth.h"

namespace QEND {
namespace {

// The members in the order in which links have them.
constexpr int32_t EquipPosInfo::*slotFields[] = {
    &EquipPosInfo::level, &EquipPosInfo::exp,  &EquipPosInfo::starLevel, &EquipPosInfo::vip1,
    &EquipPosInfo::vip2,  &EquipPosInfo::vip3, &EquipPosInfo::madness,
};
// Pack and Uppack both walk this table, so moving, adding or removing an entry changes the format
// of links in both directions at once, and clients with different tables would misread each other.
// The uid is written separately because it has 64 bits; grades is not part of a link.
constexpr int32_t EquipAttInfo::*itemFields[] = {
    &EquipAttInfo::strenLvl, &EquipAttInfo::strenVal,     &EquipAttInfo::attrAddLvl,  &EquipAttInfo::groupId,
    &EquipAttInfo::groupId2, &EquipAttInfo::groupId2Bind, &EquipAttInfo::group2Level, &EquipAttInfo::superNum,
    &EquipAttInfo::isyuangu, &EquipAttInfo::godLevel,     &EquipAttInfo::blessLevel,
};

template <class T>
void PackCounted(NetWriteBuffer& buffer, const std::vector<engine::Ptr<T>>& list) {
    // Only entries that are really written may be counted. A list of three with one gap announces
    // 2; announcing 3 would make the reader take the following data for a third record.
    buffer.WriteInt32(
        static_cast<int32_t>(std::ranges::count_if(list, [](const auto& record) { return bool(record); })));
    for (const auto& record : list) {
        if (record) record->Pack(buffer);  // scripts may leave gaps
    }
}

// Another player has written the count, which may be anything: reading ends at the first entry that is missing.
template <class T>
void UnpackCounted(NetReadBuffer& buffer, std::vector<engine::Ptr<T>>& list) {
    list.clear();
    // A count of zero or below leaves the list empty.
    for (int32_t left = buffer.ReadInt32(); left > 0; --left) {
        list.push_back(engine::New<T>());
        list.back()->Uppack(buffer);
    }
}

}  // namespace

void PlayerEquipPos::Describe(engine::Type<PlayerEquipPos>& type) {
    // The constants are taken from the enum's own names, so a new slot in the enum reaches scripts
    // without a change here.
    for (const auto& [name, slot] : engine::TypeOf<Slot>().EnumNames()) type.Constant(name, slot);
}

// --- Slots

void EquipPosInfo::Describe(engine::Type<EquipPosInfo>& type) {
    using Self = EquipPosInfo;
    type.Constructor()
        .ScriptOnlyFields<&Self::level, &Self::exp, &Self::starLevel, &Self::vip1, &Self::vip2, &Self::vip3,
                          &Self::madness>()
        .Method("UpdateEquipInfo", &Self::UpdateEquipInfo<MsgData_sEquipData>)
        .Methods<&Self::Pack, &Self::Uppack>();
}

void EquipPosInfo::Pack(NetWriteBuffer& buffer) const {
    for (auto value : slotFields) buffer.WriteInt32(this->*value);
}

void EquipPosInfo::Uppack(NetReadBuffer& buffer) {
    // Values arrive without any marks of their own, so a record is only read correctly from the
    // position where Pack began it.
    for (auto value : slotFields) this->*value = buffer.ReadInt32();
}

// --- Items

void EquipSuperVO::Describe(engine::Type<EquipSuperVO>& type) {
    type.Constructor()
        .ScriptOnlyFields<&EquipSuperVO::uid, &EquipSuperVO::id, &EquipSuperVO::val>()
        .Methods<&EquipSuperVO::Pack, &EquipSuperVO::Uppack>();
}

void EquipSuperVO::Pack(NetWriteBuffer& buffer) const {
    buffer.WriteInt64(uid);
    buffer.WriteInt32(id);
    buffer.WriteInt32(val);
}

void EquipSuperVO::Uppack(NetReadBuffer& buffer) {
    // The order has to mirror Pack, with the 64-bit uid first.
    uid = buffer.ReadInt64();
    id = buffer.ReadInt32();
    val = buffer.ReadInt32();
}

void EquipNewSuperVO::Describe(engine::Type<EquipNewSuperVO>& type) {
    type.Constructor()
        .ScriptOnlyFields<&EquipNewSuperVO::id, &EquipNewSuperVO::wash>()
        .Methods<&EquipNewSuperVO::Pack, &EquipNewSuperVO::Uppack>();
}

void EquipNewSuperVO::Pack(NetWriteBuffer& buffer) const {
    buffer.WriteInt32(id);
    buffer.WriteInt32(wash);
}

void EquipNewSuperVO::Uppack(NetReadBuffer& buffer) {
    id = buffer.ReadInt32();
    wash = buffer.ReadInt32();
}

void EquipAttInfo::Describe(engine::Type<EquipAttInfo>& type) {
    using Info = EquipAttInfo;
    type.Constructor()
        .ScriptOnlyFields<&Info::uid, &Info::strenLvl, &Info::strenVal, &Info::attrAddLvl, &Info::groupId,
                          &Info::groupId2, &Info::groupId2Bind, &Info::group2Level, &Info::superNum, &Info::isyuangu,
                          &Info::godLevel, &Info::blessLevel, &Info::grades, &Info::Superitems, &Info::NewSuperitems>()
        .Methods<&Info::UpdateEquipItemInfo, &Info::UpdateExtra, &Info::UpdateOtherHumanEquipVO, &Info::GetEquipSuperVO,
                 &Info::AddEquipSuperVO, &Info::AddEquipSuperVOlua, &Info::UpdateEquipSuperVO,
                 &Info::GetEquipNewSuperVO, &Info::HasEquipNewSuperVO, &Info::GetNewSuperNum, &Info::AddEquipNewSuperVO,
                 &Info::AddEquipNewSuperVOlua, &Info::UpdateEquipNewSuperVO, &Info::Pack, &Info::Uppack>();
}

// Takes over the values that all messages about the player's own items have.
template <class T>
void EquipAttInfo::CopyCommonFields(const T& msg) {
    // The two message types share these field names, which is all the template needs. Extra level,
    // superNum, isyuangu, grades and both lists are not touched, so a caller that has them must
    // copy them itself, as UpdateAll does.
    uid = msg.uid;
    strenLvl = msg.strenLvl;
    strenVal = msg.strenVal;
    groupId = msg.groupId;
    groupId2 = msg.groupId2;
    groupId2Bind = msg.groupId2Bind;
    group2Level = msg.group2Level;
    godLevel = msg.godLevel;
    blessLevel = msg.blessLevel;
}

void EquipAttInfo::UpdateEquipItemInfo(const engine::Ptr<MsgData_sItemEquipVO>& msg) {
    if (msg) CopyCommonFields(*msg);
}

void EquipAttInfo::UpdateExtra(const engine::Ptr<MsgData_sEquipExtraVO>& msg) {
    if (!msg) return;
    uid = msg->uid;
    // The message's plain level is the extra level of the piece, not strenLvl.
    attrAddLvl = msg->level;
}

void EquipAttInfo::UpdateAll(const MsgData_sEquipAdd& msg) {
    CopyCommonFields(msg);
    attrAddLvl = msg.attrAddLvl;
    superNum = msg.superNum;
    isyuangu = msg.isyuangu;
    grades = msg.grades;
    // The same item can be announced again, and the Add methods append without looking for an
    // existing entry, so the old attributes must go first.
    Superitems.clear();
    NewSuperitems.clear();
    for (const auto& item : msg.Superitems) AddEquipSuperVO(item);
    for (const auto& item : msg.NewSuperitems) AddEquipNewSuperVO(item);
}

void EquipAttInfo::UpdateOtherHumanEquipVO(const engine::Ptr<MsgData_sOtherHumanItemEquipVO>& msg) {
    if (!msg) return;
    // This message names its fields differently, so CopyCommonFields cannot serve. It sets no uid
    // and leaves both lists, attrAddLvl, superNum and isyuangu as they were; in a fresh record
    // they keep their initial values.
    strenLvl = msg->StrenLevel;
    strenVal = msg->StrenVal;
    groupId = msg->GroupId;
    groupId2 = msg->GroupId2;
    groupId2Bind = msg->Bind;
    group2Level = msg->GroupLevel;
    godLevel = msg->GodLevel;
    blessLevel = msg->BlessLevel;
    grades = msg->grades;
}

engine::Ptr<EquipSuperVO> EquipAttInfo::GetEquipSuperVO(int64_t id) const {
    // The parameter is compared with the attribute's uid, not with its member id, which holds the
    // kind.
    return engine::Find(Superitems, id, &EquipSuperVO::uid);
}

void EquipAttInfo::AddEquipSuperVO(const engine::Ptr<MsgData_sSuperVO>& msg) {
    if (msg) Superitems.push_back(engine::New<EquipSuperVO>(msg->uid, msg->id, msg->val));
}

void EquipAttInfo::AddEquipSuperVOlua(int64_t id, int32_t kind, int32_t value) {
    // The first argument becomes the uid and the second the id. Nothing checks for an existing
    // uid, so a repeated call adds a second entry.
    Superitems.push_back(engine::New<EquipSuperVO>(id, kind, value));
}

void EquipAttInfo::UpdateEquipSuperVO(const engine::Ptr<MsgData_sSuperVO>& msg) {
    if (!msg) return;
    // The entry is changed in place and keeps its position. If uid 5 has id 2 and value 10, a
    // message with 5, 3 and 12 turns it into id 3 and value 12 without adding an entry.
    auto known = GetEquipSuperVO(msg->uid);
    if (!known) return AddEquipSuperVO(msg);
    known->id = msg->id;
    known->val = msg->val;
}

engine::Ptr<EquipNewSuperVO> EquipAttInfo::GetEquipNewSuperVO(int32_t id) const {
    return engine::Find(NewSuperitems, id, &EquipNewSuperVO::id);
}

bool EquipAttInfo::HasEquipNewSuperVO() const {
    // An entry with id 0 is an empty place and does not count as an attribute.
    return std::ranges::any_of(NewSuperitems, [](const auto& attribute) { return attribute && attribute->id != 0; });
}

int32_t EquipAttInfo::GetNewSuperNum() const {
    // Stricter than HasEquipNewSuperVO, as wash must be above 0 too: for (11, 0), (0, 5) and (12,
    // 30) the result is 1.
    return static_cast<int32_t>(std::ranges::count_if(
        NewSuperitems, [](const auto& attribute) { return attribute && attribute->id != 0 && attribute->wash > 0; }));
}

void EquipAttInfo::AddEquipNewSuperVO(const engine::Ptr<MsgData_sNewSuperVO>& msg) {
    if (msg) NewSuperitems.push_back(engine::New<EquipNewSuperVO>(msg->id, msg->wash));
}

void EquipAttInfo::AddEquipNewSuperVOlua(int32_t id, int32_t wash) {
    NewSuperitems.push_back(engine::New<EquipNewSuperVO>(id, wash));
}

void EquipAttInfo::UpdateEquipNewSuperVO(const engine::Ptr<MsgData_sNewSuperVO>& msg) {
    if (!msg) return;
    // These attributes have no uid, so the id itself decides whether one is known.
    if (auto known = GetEquipNewSuperVO(msg->id))
        known->wash = msg->wash;
    else
        AddEquipNewSuperVO(msg);
}

void EquipAttInfo::Pack(NetWriteBuffer& buffer) const {
    buffer.WriteInt64(uid);
    // superNum is among these numbers and is independent of the counts that PackCounted writes
    // before each list.
    for (auto value : itemFields) buffer.WriteInt32(this->*value);
    PackCounted(buffer, Superitems);
    PackCounted(buffer, NewSuperitems);
}

void EquipAttInfo::Uppack(NetReadBuffer& buffer) {
    uid = buffer.ReadInt64();
    for (auto value : itemFields) this->*value = buffer.ReadInt32();
    // Both lists are emptied before reading, so a record can be reused for another link without
    // keeping old attributes.
    UnpackCounted(buffer, Superitems);
    UnpackCounted(buffer, NewSuperitems);
}

}  // namespace QEND
