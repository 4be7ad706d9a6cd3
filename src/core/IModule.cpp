/*
 * Makes the hooks of a module callable from scripts, which know OnFrame as "Update".
 */
#include "core/IModule.h"

#include "core/IModuleServer.h"

namespace QEND {

void IModule::Describe(engine::Type<IModule>& type) {
    type.Base<engine::Component>().Methods<&IModule::LoadSrv, &IModule::InitializeSrv>().Method("Update",
                                                                                                &IModule::OnFrame);
}

}  // namespace QEND
