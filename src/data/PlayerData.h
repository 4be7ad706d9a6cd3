// The main player's data.
#pragma once

#include "actor/BaseAttr.h"
#include "data/CrownData.h"
#include "data/GuildData.h"
#include "data/LevelFuBenDataMgr.h"
#include "data/ResLevelData.h"
#include "data/SkillData.h"
#include "data/TeamData.h"
#include "engine/type/Type.h"
#include "net/msg/Player.h"

namespace QEND {

class PlayerData : public engine::Record {
public:
    static void Describe(engine::Type<PlayerData>& type);

    static PlayerData& Instance();

    int64_t RoleID = 0;            // 0 until the server has told who plays
    float ReviceHideLessTime = 0;  // seconds until the player may revive
    const engine::Ptr<QEND::BaseAttr> BaseAttr = engine::New<QEND::BaseAttr>();
    SkillData mSkillData;
    QEND::ResLevelData ResLevelData;
    QEND::CrownData CrownData;
    QEND::LevelFuBenDataMgr LevelFuBenDataMgr;
    QEND::TeamData TeamData;
    QEND::GuildData GuildData;

    // The server tells these figures of the main player anew.
    void OnUpdateAttr(const std::vector<engine::Ptr<MsgData_sClientAttr>>& attrs);

    // The server sends names as "[12]Anna". Gives the name and writes the number into `server`; a name that does not
    // begin so is given as it is, with server 0.
    static std::string GetPlayerName(const std::string& sname, int32_t& server);

    // The model of what the player wears; 0 when there is none.
    int32_t GetDressModelID() const { return 0; }
};

}  // namespace QEND
