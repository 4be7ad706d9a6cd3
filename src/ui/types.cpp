#include "ui/types.h"

#include "engine/type/TypeList.h"
#include "ui/MainPanelMgr.h"
#include "ui/MyLoc.h"
#include "ui/UITips.h"

namespace QEND {

void AddUiTypes(engine::TypeList& types) { types.Add<MainPanelMgr>().Add<MyLoc>().Add<UITips>(); }

}  // namespace QEND
