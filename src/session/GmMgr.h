// Functions for testers: commands for the game server, and switches of the running game. The panel is UIGM.
#pragma once

#include <string>

#include "core/ModuleServer.h"

namespace QEND {

class GmMgr : public IModule {
public:
    static void Describe(engine::Type<GmMgr>& type);

    static IModule* Newer(engine::SceneObject* go);
    bool LoadSrv(IModuleServer& server) override;

    // Sends a command to the server in the main player's name.
    void GmReq(const std::string& strGMCmd);
    // Sends a command for the character with this server id.
    static void SendGMCommand(uint64_t uid, const std::string& command);

    bool WuDi();               // does nothing; returns true
    bool MiaoGuai();           // turns the switch SkillMgr.m_bMiaoGuai; returns true
    bool WuShang();            // turns the switch SkillMgr.m_bWuShang; returns true
    bool ShowSkillScope();     // turns the switch SkillMgr.m_bShowSkillScope; returns true
    bool SwitchSoundEffect();  // turns the switch OnlyPlayOneSample of the sound effects; returns true
    bool SwitchAI();           // does nothing; returns false
};

}  // namespace QEND
