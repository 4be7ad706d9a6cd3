// Takes over the new level of an equipment slot that was strengthened, and tells the panels.
#pragma once

#include "engine/object/Runtime.h"

namespace QEND {

struct MsgData_sEquipPosLevelUp;

class NetMsgClientWarpper : public engine::Record {
public:
    static NetMsgClientWarpper& Instance();

    void ResisterMsg();

private:
    void OnEquipPosLevelUp(MsgData_sEquipPosLevelUp& msg);
};

}  // namespace QEND
