/*
 * Registers this folder's types by name for scripts and templates, together with CoreEntry and
 * ModuleServer, whose headers are in core/.
 */
#include "types.h"

#include "core/CoreEntry.h"
#include "core/ModuleServer.h"
#include "engine/type/TypeList.h"
#include "start/ApplicationFunction.h"
#include "start/InitGame.h"
#include "start/LoginOut.h"
#include "start/Tour.h"

namespace QEND {

void AddStartTypes(engine::TypeList& types) {
    types.Add<CoreEntry>().Add<ModuleServer>().Add<ApplicationFunction>();
    types.Add<InitGame>().Add<LoginOut>().Add<UIInitGame>().Add<Tour>();
}

}  // namespace QEND
