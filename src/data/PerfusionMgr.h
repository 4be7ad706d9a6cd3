// The pills that make mounts, weapons, cloaks and the like stronger: how many of each kind the main player has eaten.
#pragma once

#include <map>

#include "data/DataMgr.h"
#include "net/msg/Item.h"

namespace QEND {

// The kinds of pills that raise attributes for good.
struct AttrDanType {
    enum : int32_t {
        Ride = 1,
        LingShou,
        ShenBing,
        LingZhen,
        RideWar,
        PiFeng,
        ShengLing,
        PiFengPer,
        BaoJia,
        BaoJiaPer,
        TianGang,
        TianGangPer,
        ZhanNu,
        ZhanNuPer,
        RidePer,
        ShenBingPer,
        RideWarPer,
        WuXing,
        MingLun,
        MingLunPer,
        HunQi,
        HunQiPer,
        WuXingPer,
        ShengQi,
        ShengQiPer,
        ZhenFa,
        ZhenFaPer,
        Qilinbi,
        QilinbiPer,
        JianYu,
        JianYuPer
    };
};

// The purposes of pills, by the names that scripts know. Pills whose names end in `Per` raise attributes by a share.
struct AttrDanEnumType : AttrDanType {
    static void Describe(engine::Type<AttrDanEnumType>& type);
};

class PerfusionMgr : public DataMgr<PerfusionMgr> {
public:
    static void Describe(engine::Type<PerfusionMgr>& type);

    void RegisterNetMsg();

    std::map<int32_t, int32_t> typeValues;

    int32_t GetEnumTypeValue(int32_t enumType) const { return Lookup(typeValues, enumType); }
    void SendUseAttrDanRequest(int32_t type);
    void OnUSE_ATTR_DAN(GameEvent ge, EventParameter* parameter);
};

}  // namespace QEND
