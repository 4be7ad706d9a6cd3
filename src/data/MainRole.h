// What is asked about the main role without looking at the player's data.
#pragma once

#include <chrono>
#include <string>

#include "engine/base/Record.h"

namespace QEND {

class MainRole : public engine::Record {
public:
    using Time = std::chrono::system_clock::time_point;

    static MainRole& Instance();

    // For the managers that hear of the server from the start on, before anybody has logged in.
    void RegisterNetMsg();

    int64_t serverID = 0;  // his own, by which the server knows him
    int64_t chosenID = 0;  // who enters the game, before the server has told the one above
    int32_t faction = 0;
    uint64_t handle = 0;
    int32_t m_mapid = 0;

    // The server's clock, which nobody sets here: `curtime` seconds of its own calendar had passed at `localtime`.
    uint32_t curtime = 0;
    Time localtime;
    Time GetServerCurTime() const;

    int32_t reserved4 = 0;  // bits
    bool isReserved4Status(int32_t no) const;

    // A grade has a bit for each goal of a dungeon.
    static int32_t getFubenCompleteCnt(uint8_t grade);
    static bool isCompleteTarget(uint8_t grade, int32_t no);
    // The sprite of the head.
    static std::string GetActorSprite(int32_t sex);
};

}  // namespace QEND
