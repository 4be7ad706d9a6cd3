// What testers can do: commands for the game server, and switches of the running game. The panel is UIGM.
#pragma once

#include <string>

#include "core/ModuleServer.h"

namespace QEND {

class GmMgr : public IModule {
public:
    static void Describe(engine::Type<GmMgr>& type);

    static IModule* Newer(engine::SceneObject* go);
    bool LoadSrv(IModuleServer& server) override;

    // A command for the server, in the main player's name.
    void GmReq(const std::string& strGMCmd);
    static void SendGMCommand(uint64_t uid, const std::string& command);

    // Each turns its switch, but for `WuDi` and `SwitchAI`, which have none. False when nothing has come of it.
    bool WuDi();
    bool MiaoGuai();
    bool WuShang();
    bool ShowSkillScope();
    bool SwitchSoundEffect();
    bool SwitchAI();
};

}  // namespace QEND
