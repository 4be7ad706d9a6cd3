#include "ui/types.h"

#include "engine/type/TypeList.h"
#include "ui/MainPanelMgr.h"

namespace QEND {

void AddUiTypes(engine::TypeList& types) { types.Add<MainPanelMgr>(); }

}  // namespace QEND
