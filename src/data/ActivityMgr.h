// The activities that are open to the player.
#pragma once

#include "data/DataMgr.h"

namespace QEND {

class ActivityMgr : public DataMgr<ActivityMgr> {
public:
    static void Describe(engine::Type<ActivityMgr>& type) {
        type.StaticProperty("Instance", &ActivityMgr::Instance)
            .State("CurActiveId", &ActivityMgr::CurActiveId)
            .Method("Send_CS_ActivityEnter", &ActivityMgr::Send_CS_ActivityEnter);
    }

    void Send_CS_ActivityEnter(int32_t id, int32_t param);

    int32_t CurActiveId = 0;  // the one he is in
};

}  // namespace QEND
