// The main player's equipment: how far its slots are strengthened, and the star that he shows.
#pragma once

#include <map>

#include "data/DataMgr.h"
#include "net/msg/EquipGrowth.h"

namespace QEND {

struct PlayerEquipPos {
    enum : int32_t { Weapon, Shoulder, Cloth, Belt, Pant, Shoes, Gloves, Necklace, Accessory, RingL };
};

// A slot gives its strength to whatever is worn in it.
struct EquipPosInfo : engine::Record {
    static void Describe(engine::Type<EquipPosInfo>& type);

    // From any message that tells of a slot.
    template <class T>
    void UpdateEquipInfo(const T& msg) {
        level = msg.level;
        exp = msg.exp;
        starLevel = msg.starLevel;
        vip1 = msg.vip1;
        vip2 = msg.vip2;
        vip3 = msg.vip3;
        madness = msg.madness;
    }

    int32_t level = 0;
    int32_t exp = 0;
    int32_t starLevel = 0;
    int32_t vip1 = 0;
    int32_t vip2 = 0;
    int32_t vip3 = 0;
    int32_t madness = 0;
};

class EquipDataMgr : public DataMgr<EquipDataMgr> {
public:
    static void Describe(engine::Type<EquipDataMgr>& type);

    void ResisterMsg();

    // By PlayerEquipPos; made when it is asked for.
    engine::Ptr<EquipPosInfo> GetEquipPosInfo(int32_t pos);
    // How much a level of the equipment's stars makes fashions shine; 0 for an unknown one.
    int32_t GetFashionStar(int32_t equipstarid) const;

    int32_t selectstar = 0;  // a row of t_equipstarup

private:
    void OnEquipPosInfo(MsgData_sEquipPosInfo& msg);
    void OnEquipStarSelect(MsgData_sEquipPosStarSelect& msg);

    std::map<int32_t, engine::Ptr<EquipPosInfo>> mEquipPosInfoData;
};

}  // namespace QEND
