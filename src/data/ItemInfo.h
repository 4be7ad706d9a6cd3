// A stack of items in a slot of a bag, as the server has told of it.
#pragma once

#include "engine/type/Type.h"

namespace QEND {

class NetReadBuffer;
class NetWriteBuffer;
struct MsgData_sItemInfo;
struct MsgData_sOtherHumanItemEquipVO;

struct ItemInfo : engine::Record {
    static void Describe(engine::Type<ItemInfo>& type);
    // Returns a new item; `bag` has no effect.
    static engine::Ptr<ItemInfo> GetItemInfoClass(int32_t bag) { return (void)bag, engine::New<ItemInfo>(); }

    // Makes it one item that the server knows nothing of, such as for a tip.
    void Init(int32_t id, int32_t bag, int32_t pos);
    void Init(const MsgData_sItemInfo& info);
    // Takes over an item that another player wears.
    void Init(const MsgData_sOtherHumanItemEquipVO& info, int32_t pos);
    engine::Ptr<ItemInfo> Copy() const;

    // Writes the item for a link in the chat, without its time limit.
    void Pack(NetWriteBuffer& buffer) const;
    // Reads an item that Pack has written.
    void Uppack(NetReadBuffer& buffer);

    // Sets a limit in seconds, from now on. GetTimeLimit returns how many of them are left; 0 for an item that stays.
    void SetTimeLimit(int32_t seconds);
    int32_t GetTimeLimit();
    // Returns the seconds until an item of this kind can be used again.
    float CD() const;
    bool IsLock() const { return Flag & 1; }
    bool IsTradeLock() const { return Flag & 2; }

    int64_t UID = 0;  // the stack's own id, 0 when the server holds none
    int32_t ID = 0;   // the row of the item or equipment table
    int32_t Count = 0;
    int32_t Bag = 0;
    int32_t Pos = 0;
    int32_t UseCount = 0;
    int32_t TodayUse = 0;
    int64_t CanUseVal = 0;
    int64_t Flag = 0;
    int32_t TimeLimt = 0;
    int64_t relativeTime = 0;  // when the time limit was set, by the server's clock
};

}  // namespace QEND
