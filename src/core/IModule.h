// An in-map module: a component that exists once, registers itself with the module server and is reached through it.
#pragma once

#include "engine/object/Component.h"

namespace QEND {

class IModuleServer;

class IModule : public engine::Component {
public:
    static void Describe(engine::Type<IModule>& type);

    // Takes its place in the server; true asks to be listed and initialised.
    virtual bool LoadSrv(IModuleServer& server) {
        (void)server;
        return false;
    }
    // After all modules have their places.
    virtual void InitializeSrv() {}
};

}  // namespace QEND
