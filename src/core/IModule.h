// An in-map module: a component that exists once, registers itself with the module server and is reached through it.
#pragma once

#include "engine/object/Component.h"

namespace QEND {

class IModuleServer;

class IModule : public engine::Component {
public:
    static void Describe(engine::Type<IModule>& type);

    // Enters this module in its slot of the server. Returns true if the server shall list and initialise it.
    virtual bool LoadSrv(IModuleServer& server) {
        (void)server;
        return false;
    }
    // Called once all modules are registered.
    virtual void InitializeSrv() {}
};

}  // namespace QEND
