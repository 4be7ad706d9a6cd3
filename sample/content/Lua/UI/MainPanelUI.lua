-- Every panel of the game. type: 1 fills the screen, 2 is a dialog before it; enumLayerType: 0 is the front-most layer.
-- docs/panels.md describes the other columns.
t_MainPanelUI = {
    [1] = {panelName = "LoginPanel", type = 1, prefabPath = "UI/Prefabs/Login/LoginPanel", enumLayerType = 5},
    [2] = {panelName = "UIRoleSelect", type = 1, prefabPath = "UI/Prefabs/Login/UIRoleSelect", enumLayerType = 5},
    [3] = {panelName = "UIMain", type = 1, prefabPath = "UI/Prefabs/Main/UIMain", enumLayerType = 6, preload = true},
    [4] = {panelName = "PanelLoadingWindow", type = 1, prefabPath = "UI/Prefabs/Loading/PanelLoadingWindow", enumLayerType = 1, fullview = true},
    [5] = {panelName = "UISetting", type = 2, prefabPath = "UI/Prefabs/Common/UISetting", enumLayerType = 1, subTypeLayer = 20, AnimationType = 1},
    [6] = {panelName = "JoystickPanel", type = 2, prefabPath = "UI/Prefabs/Main/JoystickPanel", enumLayerType = 6, subTypeLayer = 1, preload = true, ignoreguide = true},
    [7] = {panelName = "UIBag", type = 2, prefabPath = "UI/Prefabs/Bag/UIBag", enumLayerType = 1, subTypeLayer = 10, AnimationType = 1},
    [8] = {panelName = "UIRole", type = 2, prefabPath = "UI/Prefabs/Role/UIRole", enumLayerType = 1, subTypeLayer = 10, AnimationType = 1},
    [9] = {panelName = "UIQuest", type = 2, prefabPath = "UI/Prefabs/Quest/UIQuest", enumLayerType = 1, subTypeLayer = 10, AnimationType = 1},
    [70] = {panelName = "UIDay", type = 2, prefabPath = "UI/Prefabs/Day/UIDay", enumLayerType = 1, subTypeLayer = 10, AnimationType = 1},
    [71] = {panelName = "TongJiPanel", type = 2, prefabPath = "UI/Prefabs/Day/TongJiPanel", enumLayerType = 1, subTypeLayer = 10, AnimationType = 1},
    [72] = {panelName = "UIArena", type = 2, prefabPath = "UI/Prefabs/Day/UIArena", enumLayerType = 1, subTypeLayer = 10, AnimationType = 1},
    [73] = {panelName = "UIArenaFight", type = 1, prefabPath = "UI/Prefabs/Day/UIArenaFight", enumLayerType = 6},
    [74] = {panelName = "UIArenaSuccess", type = 2, prefabPath = "UI/Prefabs/Day/UIArenaEnd", enumLayerType = 1, subTypeLayer = 20, AnimationType = 1},
    [75] = {panelName = "UIArenaFail", type = 2, prefabPath = "UI/Prefabs/Day/UIArenaEnd", enumLayerType = 1, subTypeLayer = 20, AnimationType = 1},
    [76] = {panelName = "UIDungeons", type = 2, prefabPath = "UI/Prefabs/Dungeon/UIDungeons", enumLayerType = 1, subTypeLayer = 10, AnimationType = 1},
    [79] = {panelName = "UIActivities", type = 2, prefabPath = "UI/Prefabs/Day/UIActivities", enumLayerType = 1, subTypeLayer = 10, AnimationType = 1},
    [78] = {panelName = "UIResLevel", type = 2, prefabPath = "UI/Prefabs/Dungeon/UIDungeons", enumLayerType = 1, subTypeLayer = 10, AnimationType = 1},
    [77] = {panelName = "UIDungeonEnd", type = 2, prefabPath = "UI/Prefabs/Dungeon/UIDungeonEnd", enumLayerType = 1, subTypeLayer = 20, AnimationType = 1},
    [36] = {panelName = "UIShop", type = 2, prefabPath = "UI/Prefabs/Shop/UIShop", enumLayerType = 1, subTypeLayer = 10, AnimationType = 1},
    [32] = {panelName = "UISkill", type = 2, prefabPath = "UI/Prefabs/Skill/UISkill", enumLayerType = 1, subTypeLayer = 10, AnimationType = 1},
    [35] = {panelName = "UIPerson", type = 2, prefabPath = "UI/Prefabs/Role/UIPerson", enumLayerType = 1, subTypeLayer = 15, AnimationType = 1},
    [50] = {panelName = "UIRide", type = 2, prefabPath = "UI/Prefabs/Ride/UIRide", enumLayerType = 1, subTypeLayer = 12, AnimationType = 1},
    [51] = {panelName = "UIMagicKey", type = 2, prefabPath = "UI/Prefabs/MagicKey/UIMagicKey", enumLayerType = 1, subTypeLayer = 12, AnimationType = 1},
    [52] = {panelName = "UITeam", type = 2, prefabPath = "UI/Prefabs/Team/UITeam", enumLayerType = 1, subTypeLayer = 12, AnimationType = 1},
    [55] = {panelName = "UIHall", type = 2, prefabPath = "UI/Prefabs/Hall/UIHall", enumLayerType = 1, subTypeLayer = 12, AnimationType = 1},
    [53] = {panelName = "UIRule", type = 2, prefabPath = "UI/Prefabs/Common/UIRule", enumLayerType = 0, subTypeLayer = 4, AnimationType = 1},
    [54] = {panelName = "UIChapter", type = 1, prefabPath = "UI/Prefabs/Chapter/UIChapter", enumLayerType = 5},
    [34] = {panelName = "UIGrowth", type = 2, prefabPath = "UI/Prefabs/Growth/UIGrowth", enumLayerType = 1, subTypeLayer = 10, cache = true, AnimationType = 1},
    [33] = {panelName = "TipSwitchPKNote", type = 2, prefabPath = "UI/Prefabs/Common/TipSwitchPKNote", enumLayerType = 0, subTypeLayer = 15, AnimationType = 1},
    [20] = {panelName = "UIChat", type = 2, prefabPath = "UI/Prefabs/Main/UIChat", enumLayerType = 1, subTypeLayer = 10, cache = true, AnimationType = 1},
    [40] = {panelName = "UIPeople", type = 2, prefabPath = "UI/Prefabs/People/UIPeople", enumLayerType = 1, subTypeLayer = 10, cache = true, AnimationType = 1},
    [41] = {panelName = "UILetter", type = 2, prefabPath = "UI/Prefabs/People/UILetter", enumLayerType = 1, subTypeLayer = 11, cache = true, AnimationType = 1},
    [42] = {panelName = "UIAsk", type = 2, prefabPath = "UI/Prefabs/People/UIAsk", enumLayerType = 0, subTypeLayer = 8, cache = true, ignoreguide = true},
    [21] = {panelName = "UIItemTip", type = 2, prefabPath = "UI/Prefabs/Bag/UIItemTip", enumLayerType = 0, subTypeLayer = 5, AnimationType = 1},
    [30] = {panelName = "UIMap", type = 2, prefabPath = "UI/Prefabs/Map/UIMap", enumLayerType = 1, subTypeLayer = 10, AnimationType = 1},
    [31] = {panelName = "UIBook", type = 2, prefabPath = "UI/Prefabs/Book/UIBook", enumLayerType = 1, subTypeLayer = 10, AnimationType = 1},
    [10] = {panelName = "UICommonTk", type = 2, prefabPath = "UI/Prefabs/Common/UICommonTk", enumLayerType = 0, subTypeLayer = 20, cache = true, AnimationType = 1},
    [11] = {panelName = "TipsDialog", type = 2, prefabPath = "UI/Prefabs/Common/TipsDialog", enumLayerType = 0, subTypeLayer = 21, cache = true, AnimationType = 1},
    [12] = {panelName = "UIWaitDialog", type = 2, prefabPath = "UI/Prefabs/Common/UIWaitDialog", enumLayerType = 0, subTypeLayer = 10, cache = true, ignoreguide = true},
    [13] = {panelName = "TipAutoClose", type = 2, prefabPath = "UI/Prefabs/Common/TipAutoClose", enumLayerType = 1},
    [14] = {panelName = "TipShowUI", type = 2, prefabPath = "UI/Prefabs/Common/TipShowUI", enumLayerType = 0, subTypeLayer = 30, cache = true, ignoreguide = true},
    [15] = {panelName = "TipLogShow", type = 2, prefabPath = "UI/Prefabs/Common/TipLogShow", enumLayerType = 0, subTypeLayer = 40, ignoreguide = true},
    [60] = {panelName = "UIGM", type = 2, prefabPath = "UI/Prefabs/Common/UIGM", enumLayerType = 0, subTypeLayer = 41, ignoreguide = true},
    [29] = {panelName = "UIFight", type = 2, prefabPath = "UI/Prefabs/Common/UIFight", enumLayerType = 1, subTypeLayer = 20, AnimationType = 1},
    [17] = {panelName = "UISkillOpenTips", type = 2, prefabPath = "UI/Prefabs/Main/UISkillOpenTips", enumLayerType = 1, subTypeLayer = 5, AnimationType = 1, ignoreguide = true},
    [22] = {panelName = "NPCCommonTkPanel", type = 2, prefabPath = "UI/Prefabs/Main/NPCCommonTkPanel", enumLayerType = 1, subTypeLayer = 5, AnimationType = 1},
    [16] = {panelName = "TipProgress", type = 2, prefabPath = "UI/Prefabs/Common/TipProgress", enumLayerType = 1, subTypeLayer = 10, ignoreguide = true},
}

for id, row in pairs(t_MainPanelUI) do row.id = id end

-- The animations with which parts of the UI appear, by the numbers that the game asks for.
local animations = {
    [1] = "UI/Prefabs/Animation/PopIn",
    [20] = "UI/Prefabs/Animation/SlideIn",
}

function GetAnimationCfg(type)
    return animations[type] or ""
end
