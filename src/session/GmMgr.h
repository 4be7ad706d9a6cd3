// The tools of game masters.
#pragma once

#include <string>

#include "core/ModuleServer.h"

namespace QEND {

class GmMgr : public IModule {
public:
    static void Describe(engine::Type<GmMgr>& type);

    bool LoadSrv(IModuleServer& server) override;

    // A command for the server, in the main player's name.
    void GmReq(const std::string& strGMCmd);
    static void SendGMCommand(uint64_t uid, const std::string& command);
};

}  // namespace QEND
