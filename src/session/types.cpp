#include "types.h"

#include "engine/type/TypeList.h"
#include "session/Account.h"
#include "session/GmMgr.h"
#include "session/NetLogicGame.h"

namespace QEND {

void AddSessionTypes(engine::TypeList& types) {
    types.Add<NetLogicGame>().Add<Account>().Add<ServerRecord>().Add<GmMgr>();
}

}  // namespace QEND
