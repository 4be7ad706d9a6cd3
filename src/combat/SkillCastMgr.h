// Casts of the main player and the cooldowns that all skills share.
#pragma once

#include "core/GameEvent.h"
#include "core/ModuleServer.h"

namespace QEND {

class EventParameter;

class SkillCastMgr : public IModule {
public:
    static void Describe(engine::Type<SkillCastMgr>& type) { type.Base<IModule>(); }

    bool LoadSrv(IModuleServer& server) override {
        static_cast<ModuleServer&>(server).GSkillCastMgr = this;
        return true;
    }

    // The cooldowns run on, or rest while a map loads.
    void Enable() {}
    void Disable() {}
    // Whether a skill or its group cools down still; what is left, in milliseconds; since when, in game time.
    bool InCDCoolState(int32_t skillId) const { return (void)skillId, false; }
    float QuerySkillCDOverTime(int32_t skillID) const { return (void)skillID, 0; }
    float GetSkillCDBegin(int32_t skillId) const { return (void)skillId, 0; }
    void OnMagicCollDown(GameEvent ge, EventParameter* parameter) { (void)ge, (void)parameter; }

    // The buttons count from 1.
    void SetBtnSkillID(int32_t entity, int32_t button, int32_t skill) { (void)entity, (void)button, (void)skill; }
    void PressingButton(int32_t button) { (void)button; }
    void PressedButton(int32_t button) { (void)button; }
};

}  // namespace QEND
