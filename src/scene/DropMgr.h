// Items that lie in the world, and their pick-up.
#pragma once

#include "core/ModuleServer.h"

namespace QEND {

class DropMgr : public IModule {
public:
    static void Describe(engine::Type<DropMgr>& type) { type.Base<IModule>(); }

    bool LoadSrv(IModuleServer& server) override {
        static_cast<ModuleServer&>(server).GDropMgr = this;
        return true;
    }
};

}  // namespace QEND
