// The tools of game masters.
#pragma once

#include "core/ModuleServer.h"

namespace QEND {

class GmMgr : public IModule {
public:
    static void Describe(engine::Type<GmMgr>& type) { type.Base<IModule>(); }

    bool LoadSrv(IModuleServer& server) override {
        static_cast<ModuleServer&>(server).GGmMgr = this;
        return true;
    }
};

}  // namespace QEND
