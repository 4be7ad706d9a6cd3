/*
 * Fills an item record from bare numbers, from the server's item record or from the equipment
 * record of another player, and turns it into a byte sequence and back. Pack and Uppack are a pair
 * that share one fixed layout. The time limit is kept as a length plus the moment it was set, so
 * GetTimeLimit works out the rest at each call and no timer has to run.
 */
#include "data/ItemInfo.h"

#include <algorithm>

#include "core/Clock.h"
#include "data/BagData.h"
#include "net/NetReadBuffer.h"
#include "net/NetWriteBuffer.h"
#include "net/msg/Item.h"
#include "net/msg/OtherPlayer.h"
#include "ui/UiUtil.h"

namespace QEND {

void ItemInfo::Describe(engine::Type<ItemInfo>& type) {
    using Self = ItemInfo;
    type.Constructor()
        .Statics<&Self::GetItemInfoClass>()
        .Method<ItemInfo, void, int32_t, int32_t, int32_t>("Init", &Self::Init)
        .Method<ItemInfo, void, const MsgData_sItemInfo&>("Init", &Self::Init)
        .Method<ItemInfo, void, const MsgData_sOtherHumanItemEquipVO&, int32_t>("Init", &Self::Init)
        .Methods<&Self::Copy, &Self::Pack, &Self::Uppack, &Self::SetTimeLimit, &Self::GetTimeLimit>()
        .Properties<&Self::CD, &Self::IsLock, &Self::IsTradeLock>()
        .ScriptOnlyFields<&Self::UID, &Self::ID, &Self::Count, &Self::Bag, &Self::Pos, &Self::UseCount, &Self::TodayUse,
                          &Self::CanUseVal, &Self::Flag, &Self::TimeLimt, &Self::relativeTime>();
}

void ItemInfo::Init(int32_t id, int32_t bag, int32_t pos) {
    UID = 0;
    ID = id;
    Count = 1;
    Bag = bag;
    Pos = pos;
}

void ItemInfo::Init(const MsgData_sItemInfo& info) {
    UID = info.UID;
    ID = info.ID;
    Count = info.Count;
    Bag = info.Bag;
    Pos = info.Pos;
    UseCount = info.UseCount;
    TodayUse = info.TodayUse;
    CanUseVal = info.CanUseVal;
    Flag = info.Flag;
    SetTimeLimit(info.TimeLimt);
}

void ItemInfo::Init(const MsgData_sOtherHumanItemEquipVO& info, int32_t pos) {
    ID = info.TID;
    Count = 1;
    Bag = ITEM_BAG_TYPE_EQUIP;
    Pos = pos;
}

engine::Ptr<ItemInfo> ItemInfo::Copy() const { return engine::New<ItemInfo>(*this); }

void ItemInfo::Pack(NetWriteBuffer& buffer) const {
    buffer.WriteInt64(UID);
    for (int32_t value : {ID, Count, Bag, Pos, UseCount, TodayUse}) buffer.WriteInt32(value);
    buffer.WriteInt64(CanUseVal);
    buffer.WriteInt64(Flag);
}

void ItemInfo::Uppack(NetReadBuffer& buffer) {
    UID = buffer.ReadInt64();
    // The order must match Pack, since neither side marks which field a value belongs to.
    for (int32_t* value : {&ID, &Count, &Bag, &Pos, &UseCount, &TodayUse}) *value = buffer.ReadInt32();
    CanUseVal = buffer.ReadInt64();
    Flag = buffer.ReadInt64();
}

void ItemInfo::SetTimeLimit(int32_t seconds) {
    TimeLimt = seconds;
    relativeTime = UiUtil::GetNowTimeStamp();
}

int32_t ItemInfo::GetTimeLimit() {
    // std::clamp needs a lower bound that doesn't exceed the upper one, so a negative limit
    // becomes 0 first.
    TimeLimt = std::max(TimeLimt, 0);
    // A limit of 60 set at 1000 gives 15 at 1045 and 0 at 1100. If the clock steps back to 990,
    // the upper bound keeps the result at 60 instead of 70.
    return static_cast<int32_t>(
        std::clamp<int64_t>(TimeLimt - (UiUtil::GetNowTimeStamp() - relativeTime), 0, TimeLimt));
}

float ItemInfo::CD() const {
    return static_cast<float>(std::max(BagData::Instance().GetCDUseTime(ID) - RealTime(), 0.0));
}

}  // namespace QEND
