// Changes of attributes that fly over the screen.
#pragma once

#include "core/ModuleServer.h"

namespace QEND {

class FlyAttrManager : public IModule {
public:
    static void Describe(engine::Type<FlyAttrManager>& type) { type.Base<IModule>(); }

    bool LoadSrv(IModuleServer& server) override {
        static_cast<ModuleServer&>(server).GFlyAttrMgr = this;
        return true;
    }

    static void CloseAllFlyAttr() {}
};

}  // namespace QEND
