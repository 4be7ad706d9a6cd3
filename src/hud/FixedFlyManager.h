// Gains that fly up at a fixed place.
#pragma once

#include "core/ModuleServer.h"

namespace QEND {

class FixedFlyManager : public IModule {
public:
    static void Describe(engine::Type<FixedFlyManager>& type) { type.Base<IModule>(); }

    bool LoadSrv(IModuleServer& server) override {
        static_cast<ModuleServer&>(server).GFixedFlyMgr = this;
        return true;
    }

    static void CloseAllFixedFly() {}
};

}  // namespace QEND
