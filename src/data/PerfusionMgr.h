// The pills that make mounts, weapons, cloaks and the like stronger: how many of each kind the main player has eaten.
#pragma once

#include <map>

#include "data/DataMgr.h"
#include "net/msg/Item.h"

namespace QEND {

// What a pill is for; those that end in `Per` raise a share of what there is.
enum class AttrDanEnumType : int32_t {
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

class PerfusionMgr : public DataMgr<PerfusionMgr> {
public:
    static void Describe(engine::Type<PerfusionMgr>& type);

    void RegisterNetMsg();

    std::map<AttrDanEnumType, int32_t> typeValues;

    int32_t GetEnumTypeValue(AttrDanEnumType enumType) const { return Lookup(typeValues, enumType); }
    void SendUseAttrDanRequest(int32_t type);
    void OnUSE_ATTR_DAN(GameEvent ge, EventParameter* parameter);
};

}  // namespace QEND
