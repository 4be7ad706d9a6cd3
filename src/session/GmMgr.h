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

    // Each turns its switch and gives true. `WuDi` and `SwitchAI` do nothing: the first gives true, the second false.
    bool WuDi();
    bool MiaoGuai();
    bool WuShang();
    bool ShowSkillScope();
    bool SwitchSoundEffect();
    bool SwitchAI();
};

}  // namespace QEND
