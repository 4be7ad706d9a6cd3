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
};

}  // namespace QEND
