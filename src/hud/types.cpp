/*
 * Enters the types of the screen's elements in the type list that the caller hands over, so that
 * they are known by their descriptions. WalkKeys is not among them: it is a plain class without a
 * Describe function.
 */
#include "types.h"

#include "engine/type/TypeList.h"
#include "hud/BossBloodShow.h"
#include "hud/CollectionInfo.h"
#include "hud/DropUIMgr.h"
#include "hud/FixedFlyManager.h"
#include "hud/FlyAttrManager.h"
#include "hud/FlyTextManager.h"
#include "hud/HPBarBoss.h"
#include "hud/HPBarManager.h"
#include "hud/HeadTypeLogo.h"
#include "hud/ItemFlyAttr.h"
#include "hud/JoyStickMgr.h"
#include "hud/JoystickPanel.h"
#include "hud/MonsterTips.h"
#include "hud/SkillUIParentImpl.h"

namespace QEND {

void AddHudTypes(engine::TypeList& types) {
    types.Add<DropUIMgr>()
        .Add<FixedFlyItem>()
        .Add<FixedFlyManager>()
        .Add<FlyAttrManager>()
        .Add<FlyText>()
        .Add<FlyTextType>()
        .Add<FixedFlyType>()
        .Add<FlyTextCurve>()
        .Add<FlyTextManager>()
        .Add<JoyStickMgr>()
        .Add<JoystickPanel>();
    // WorldOverlay has no include of its own here; its declaration comes in with the headers of
    // the elements.
    types.Add<WorldOverlay>()
        .Add<HPBar>()
        .Add<HPBarBoss>()
        .Add<HPBarManager>()
        .Add<CollectionInfo>()
        .Add<BossBloodShow>();
    types.Add<FlyAttrCurve>().Add<ItemFlyAttr>();
    types.Add<DropText>()
        .Add<DropFlight>()
        .Add<DropFlyItem>()
        .Add<DropEffectFlyItem>()
        .Add<DropFlyTipItem>()
        .Add<DropGoldFlyItem>();
    // SkillButtonImpl is declared through SkillUIParentImpl.h, which needs it for its lists of
    // buttons.
    types.Add<HeadTypeLogo>().Add<HeadLogoItem>().Add<MonsterTips>().Add<SkillButtonImpl>().Add<SkillUIParentImpl>();
}

}  // namespace QEND
