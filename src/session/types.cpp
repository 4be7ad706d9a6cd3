/*
 * Registers the session's types with the engine's type list, among them the testers' panel with
 * its button and hot-key description.
 */
#include "types.h"

#include "engine/type/TypeList.h"
#include "session/Account.h"
#include "session/GmMgr.h"
#include "session/NetLogicGame.h"
#include "session/UIGM.h"

namespace QEND {

void AddSessionTypes(engine::TypeList& types) {
    types.Add<NetLogicGame>().Add<Account>().Add<ServerRecord>().Add<GmMgr>();
    types.Add<UIGM>().Add<GMButtom>().Add<HotKeyDesc>().Add<DEBUG_TYPE>();
}

}  // namespace QEND
