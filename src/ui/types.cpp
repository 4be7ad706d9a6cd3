#include "ui/types.h"

#include "engine/type/TypeList.h"
#include "ui/GuideWidget.h"
#include "ui/MainPanelMgr.h"
#include "ui/MyLoc.h"
#include "ui/UIAnimationMgr.h"
#include "ui/UIAnimationPopup.h"
#include "ui/UISortingOrder.h"
#include "ui/UITips.h"

namespace QEND {

void AddUiTypes(engine::TypeList& types) {
    types.Add<GuideWidget>()
        .Add<MainPanelMgr>()
        .Add<MainPanelUICfg>()
        .Add<MyLoc>()
        .Add<PanelBase>()
        .Add<UIAnimationMgr>()
        .Add<UIAnimationPopup>()
        .Add<Game::UI::UISortingOrder>()
        .Add<UITips>();
}

}  // namespace QEND
