-- All dungeons, and the way into one of them.
local Dungeons = require "Lua/Model/Dungeons"
local Items = require "Lua/UI/Items"
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local GameEvent, MyLoc = QEND.GameEvent, QEND.MyLoc
local player = QEND.PlayerData.Instance

local function Note(row)
    if player.BaseAttr.Level < (row.level or 1) then return MyLoc.Format("UI.Role.Level", row.level) end
    local left, stars, layer, highest = Dungeons.Stands(row)
    if layer then
        return Dungeons.HasNext(row) and MyLoc.Format("UI.Dungeon.Layer", layer, #row.layers) or MyLoc.Get("UI.Dungeon.Won")
    end
    local text = left and MyLoc.Format("UI.Dungeon.Left", left) or MyLoc.Format("UI.Dungeon.Daily", row.tries)
    return stars and stars > 0 and ("★"):rep(stars) .. "  " .. text or text
end

local function Show()
    Widgets.Lines(List, t_dungeon, function(row, line)
        local number = tonumber(line.name)
        local danger = ("  <size=15><color=#B9C6D1>%s</color></size>"):format(MyLoc.Format("UI.Dungeon.Danger", Dungeons.Danger(row)))
        return t_map[row.map].name .. danger, Note(row), function()
            Dungeons.chosen = number
            Show()
        end, number == Dungeons.chosen
    end)
    local row = t_dungeon[Dungeons.chosen]
    local kind = Dungeons.Kind(row)
    Widgets.SetText(About, MyLoc.Get("UI.Dungeon.About." .. row.kind) .. "\n" .. MyLoc.Format("UI.Reward.All", Items.Tell(Dungeons.Reward(row))))
    local buttons = {}
    if Dungeons.HasNext(row) then table.insert(buttons, {MyLoc.Get("UI.Dungeon.Enter"), function() Dungeons.Enter(row) end}) end
    if Dungeons.CanSweep(row) then table.insert(buttons, {MyLoc.Get("UI.Dungeon.Sweep"), function() kind.sweep(row) end}) end
    local _, _, layer = Dungeons.Stands(row)
    if layer and layer > 1 then table.insert(buttons, {MyLoc.Get("UI.Dungeon.Restart"), kind.restart}) end
    if kind.chest and kind.chest() then table.insert(buttons, {MyLoc.Get("UI.Dungeon.Chest"), Dungeons.OpenChest}) end
    Widgets.Buttons(Buttons, buttons)
end

-- The answers of all kinds come together, and are shown once.
local stale = false

function Update()
    if not stale or not self.IsShown then return end
    stale = false
    Show()
end

local news = {}
for _, event in ipairs {GameEvent.GE_SC_DominateRouteData, GameEvent.GE_SC_DominateRouteUpDate, GameEvent.GE_CC_PersonalBossList,
                        GameEvent.GE_WaterDungeonInfo, GameEvent.GE_ResSimpleSecrectDuplInfo, GameEvent.GE_RESLEVEL_INIT,
                        GameEvent.GE_RESLEVEL_REFRESH, GameEvent.GE_CC_HunlingXianYuInfo, GameEvent.GE_CC_LingShouMuDiInfo,
                        GameEvent.GE_PLAYER_LV} do
    news[event] = function() stale = true end
end
OnRegisterEvent, OnRemoveEvent = Widgets.Listen(news)

function OnShow()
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
