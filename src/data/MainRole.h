// What is asked about the main role without looking at the player's data.
#pragma once

#include "engine/object/Runtime.h"

namespace QEND {

class MainRole : public engine::Record {
public:
    static MainRole& Instance() { return engine::Shared<MainRole>(); }

    // What hears of the server from the start on.
    void RegisterNetMsg() {}

    uint64_t handle = 0;
    int32_t m_mapid = 0;
};

}  // namespace QEND
