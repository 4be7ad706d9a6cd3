/*
 * Sends testers' commands to the game server and flips switches that live in other managers, so
 * the class keeps no state of its own. GmReq finds the character and passes on to SendGMCommand,
 * while the switches share ToggleSwitch.
 */
#include "session/GmMgr.h"

#include "actor/ActorMgr.h"
#include "combat/SkillMgr.h"
#include "core/CoreEntry.h"
#include "core/Log.h"
#include "fx/SoundEffectManager.h"
#include "net/Send.h"
#include "net/msg/Connection.h"

namespace QEND {

void GmMgr::Describe(engine::Type<GmMgr>& type) {
    type.Base<IModule>()
        .Statics<&GmMgr::Newer>()
        .Methods<&GmMgr::GmReq>()
        .Statics<&GmMgr::SendGMCommand>()
        .Methods<&GmMgr::WuDi, &GmMgr::MiaoGuai, &GmMgr::WuShang, &GmMgr::ShowSkillScope, &GmMgr::SwitchSoundEffect,
                 &GmMgr::SwitchAI>();
}

IModule* GmMgr::Newer(engine::SceneObject* go) { return go ? go->AddComponent<GmMgr>() : nullptr; }

bool GmMgr::LoadSrv(IModuleServer& server) {
    // The cast isn't checked at run time: the server has to be a ModuleServer.
    static_cast<ModuleServer&>(server).GGmMgr = this;
    return true;
}

void GmMgr::GmReq(const std::string& strGMCmd) {
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    // Without a main player there is no id to send for, and the command is dropped.
    if (player) SendGMCommand(static_cast<uint64_t>(player->ServerID), strGMCmd);
}

void GmMgr::SendGMCommand(uint64_t uid, const std::string& command) { Send<MsgData_GMCommand>(uid, command); }

namespace {

// `on` refers to the manager's own field, so the flip takes effect there at once. The result is
// true for both directions and doesn't tell the new state.
bool ToggleSwitch(const char* name, bool& on) {
    log::Info("call GmMgr {0}", name);
    on = !on;
    return true;
}

}  // namespace

bool GmMgr::WuDi() {
    log::Info("call GmMgr WuDi");
    return true;
}
bool GmMgr::MiaoGuai() { return ToggleSwitch("MiaoGuai", CoreEntry::gSkillMgr()->m_bMiaoGuai); }
bool GmMgr::WuShang() { return ToggleSwitch("WuShang", CoreEntry::gSkillMgr()->m_bWuShang); }
bool GmMgr::ShowSkillScope() { return ToggleSwitch("ShowSkillScope", CoreEntry::gSkillMgr()->m_bShowSkillScope); }
bool GmMgr::SwitchSoundEffect() { return ToggleSwitch("Sound Effect", CoreEntry::SoundEffectMgr()->OnlyPlayOneSample); }
bool GmMgr::SwitchAI() {
    log::Info("call GmMgr Switch ai");
    return false;
}

}  // namespace QEND
