// Basic facts about the main role, which other code can use without PlayerData.
#pragma once

#include <chrono>
#include <string>

#include "engine/base/Record.h"

namespace QEND {

class MainRole : public engine::Record {
public:
    using Time = std::chrono::system_clock::time_point;

    static MainRole& Instance();

    // Registers the managers that listen to the server from the start on, before anybody has logged in.
    void RegisterNetMsg();

    int64_t serverID = 0;  // the role's id on the server
    int64_t chosenID = 0;  // the role that enters the game, until the server has told serverID
    int32_t faction = 0;
    uint64_t handle = 0;
    int32_t m_mapid = 0;

    // The server's clock: `curtime` seconds since 2010 had passed at `localtime`. No code here sets the two.
    uint32_t curtime = 0;
    Time localtime;
    Time GetServerCurTime() const;

    int32_t reserved4 = 0;  // bits
    bool isReserved4Status(int32_t no) const;

    // A grade has a bit for each goal of a dungeon.
    static int32_t getFubenCompleteCnt(uint8_t grade);
    static bool isCompleteTarget(uint8_t grade, int32_t no);
    // Returns the sprite of the head.
    static std::string GetActorSprite(int32_t sex);
};

}  // namespace QEND
