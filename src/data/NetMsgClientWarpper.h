// Takes in what the strengthening of an equipment slot has come to, and tells the panels.
#pragma once

#include "core/EventMgr.h"

namespace QEND {

class NetMsgClientWarpper : public engine::Record {
public:
    static NetMsgClientWarpper& Instance();

    void ResisterMsg();

private:
    void OnEquipPosLevelUp(GameEvent ge, EventParameter* parameter);
};

}  // namespace QEND
