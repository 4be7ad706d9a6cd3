// Labels of drops, and drops that fly into the bag.
#pragma once

#include "core/ModuleServer.h"

namespace QEND {

class DropUIMgr : public IModule {
public:
    static void Describe(engine::Type<DropUIMgr>& type) { type.Base<IModule>(); }

    bool LoadSrv(IModuleServer& server) override {
        static_cast<ModuleServer&>(server).GDropTextMgr = this;
        return true;
    }
};

}  // namespace QEND
