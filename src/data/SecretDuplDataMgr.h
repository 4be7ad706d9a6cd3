// The secret dungeons, alone and in a team.
#pragma once

#include "data/DataMgr.h"

namespace QEND {

class SecretDuplDataMgr : public DataMgr<SecretDuplDataMgr> {
public:
    static void Describe(engine::Type<SecretDuplDataMgr>& type) {
        type.StaticProperty("Instance", &SecretDuplDataMgr::Instance)
            .State("EnterID", &SecretDuplDataMgr::EnterID)
            .State("EnterTeamID", &SecretDuplDataMgr::EnterTeamID);
    }

    // The dungeon and the team that are being entered.
    int32_t EnterID = 0;
    int32_t EnterTeamID = 0;
};

}  // namespace QEND
