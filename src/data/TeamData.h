// The main player's team and what it looks for.
#pragma once

#include <cstdint>

#include "engine/base/Record.h"

namespace QEND {

class TeamData : public engine::Record {
public:
    static constexpr int32_t NoTarget = 1000;

    int32_t TargetID() const { return m_targetID; }
    void SetTargetID(int32_t id) { m_targetID = id == 0 ? NoTarget : id; }

    // Who may join.
    int32_t PowerLimit = 0;
    int32_t GloryLevelLimit = 0;

    // The player's answer to the question whether his team enters.
    void SendEnterTeamDungeonRequest(int32_t prepare, int32_t type);

private:
    int32_t m_targetID = NoTarget;
};

}  // namespace QEND
