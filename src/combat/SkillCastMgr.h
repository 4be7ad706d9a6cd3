// Casts of the main player and the cooldowns that all skills share.
#pragma once

#include "core/ModuleServer.h"

namespace QEND {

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
    // The buttons count from 1.
    void PressingButton(int32_t button) { (void)button; }
    void PressedButton(int32_t button) { (void)button; }
};

}  // namespace QEND
