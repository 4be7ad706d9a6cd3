// Figures that fly up in a fight.
#pragma once

#include "core/ModuleServer.h"

namespace QEND {

class FlyTextManager : public IModule {
public:
    static void Describe(engine::Type<FlyTextManager>& type) { type.Base<IModule>(); }

    bool LoadSrv(IModuleServer& server) override {
        static_cast<ModuleServer&>(server).GFlyTextMgr = this;
        return true;
    }

    static void CloseAllFlyText() {}
};

}  // namespace QEND
