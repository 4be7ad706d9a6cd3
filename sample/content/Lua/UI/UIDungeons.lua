-- Shows all dungeons, and the way into the chosen one.
local Dungeons = require "Lua/Model/Dungeons"
local Items = require "Lua/UI/Items"
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local GameEvent, MyLoc = QEND.GameEvent, QEND.MyLoc
local player = QEND.PlayerData.Instance

local function NoteText(row)
    if player.BaseAttr.Level < (row.level or 1) then return MyLoc.Format("UI.Bag.Needs", row.level) end
    local state = Dungeons.State(row)
    if state.layer and not Dungeons.HasNextFight(row) then return MyLoc.Get("UI.Dungeon.Won") end
    if state.layer and state.left ~= 0 then return MyLoc.Format("UI.Dungeon.Layer", state.layer, #row.layers) end
    local text = state.left and MyLoc.Format("UI.Dungeon.Left", state.left) or MyLoc.Format("UI.Dungeon.Daily", row.tries)
    return (state.stars or 0) > 0 and ("★"):rep(state.stars) .. "  " .. text or text
end

local function Show()
    Widgets.FillLines(List, t_dungeon, function(row, line)
        local number = tonumber(line.name)
        local name = t_map[row.map].name
        if Dungeons.HasNextFight(row) then
            name = ("%s  <size=15><color=#B9C6D1>%s</color></size>"):format(name, MyLoc.Format("UI.Dungeon.Danger", Dungeons.HighestMonsterLevel(row)))
        end
        return name, NoteText(row), function()
            Dungeons.chosen = number
            Show()
        end, number == Dungeons.chosen
    end)
    local row = t_dungeon[Dungeons.chosen]
    if not row then return end  -- there are none
    local kindFunctions = Dungeons.Kind(row)
    local about = MyLoc.Get("UI.Dungeon.About." .. row.kind) .. "\n" .. MyLoc.Format("UI.Reward.All", Items.RewardText(Dungeons.NextReward(row)))
    local buttons = {}
    if Dungeons.HasNextFight(row) then
        local refusal = Dungeons.RefusalText(row)
        if refusal then about = ("%s\n<color=#FF7A66>%s</color>"):format(about, refusal) end
        table.insert(buttons, {MyLoc.Get("UI.Dungeon.Enter"), not refusal and function() Dungeons.Enter(row) end or nil, isGolden = true})
    end
    Widgets.SetText(About, about)
    if Dungeons.CanSweep(row) then
        table.insert(buttons, {MyLoc.Get(kindFunctions.sweepText or "UI.Dungeon.Sweep"), function() kindFunctions.sweep(row) end, isGolden = true})
    end
    local state = Dungeons.State(row)
    if (state.layer or 1) > 1 then
        table.insert(buttons, {MyLoc.Format("UI.Dungeon.Restart", state.restarts), state.restarts > 0 and kindFunctions.restart or nil})
    end
    if kindFunctions.chest and kindFunctions.chest() then table.insert(buttons, {MyLoc.Get("UI.Dungeon.Chest"), Dungeons.OpenChest, isGolden = true}) end
    Widgets.FillButtons(Buttons, buttons)
end

-- The answers about all kinds come together, and are shown once.
local isStale = false
local function MarkStale() isStale = true end

function Update()
    if not isStale or not self.IsShown then return end
    isStale = false
    Show()
end

local listeners = {}
for _, event in ipairs {GameEvent.GE_SC_DominateRouteData, GameEvent.GE_SC_DominateRouteUpDate, GameEvent.GE_CC_PersonalBossList,
                        GameEvent.GE_WaterDungeonInfo, GameEvent.GE_ResSimpleSecrectDuplInfo, GameEvent.GE_RESLEVEL_INIT,
                        GameEvent.GE_RESLEVEL_REFRESH, GameEvent.GE_CC_HunlingXianYuInfo, GameEvent.GE_CC_LingShouMuDiInfo,
                        GameEvent.GE_PLAYER_LV} do
    listeners[event] = MarkStale
end
OnRegisterEvent, OnRemoveEvent = Widgets.ListenFunctions(listeners)

function OnShow()
    Dungeons.onChange = MarkStale
    local game, dungeons = QEND.NetLogicGame.Instance, QEND.DungeonMgr.Instance
    game:SendReqDominateRoute()
    game:SendReqWaterDungeonInfo()
    QEND.SecretDuplDataMgr.Instance:SendInitDataInfo()
    player.ResLevelData:SendInitRequest()
    dungeons:Send_CS_HunLingXianYuInfo()
    dungeons:Send_CS_LingShouMuDiInfo()
    Show()
end
OnLanguage = Show
