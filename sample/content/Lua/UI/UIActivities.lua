-- Shows the world's activities, the way into them, and the treasures that a defeated boss has left for the player.
local Activities = require "Lua/Model/Activities"
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local GameEvent, MyLoc = QEND.GameEvent, QEND.MyLoc
local activities = QEND.ActivityMgr.Instance

local chosen, rows = nil, {}

local function State(id)
    if Activities.IsOpen(id) then return MyLoc.Get("UI.Activity.Open") end
    local left = Activities.SecondsUntilOpen(id)
    return MyLoc.Format("UI.Activity.Opens", ("%d:%02d"):format(left // 60, left % 60))
end

local function About(id)
    local text = MyLoc.Get("UI.Activity.About." .. id)
    local boss, times = activities.worldBossList[id], activities.list2[id]
    if boss and boss.roleId ~= 0 then text = text .. "\n" .. MyLoc.Format("UI.Activity.Winner", (QEND.PlayerData.GetPlayerName(boss.roleName))) end
    return times and text .. "\n" .. MyLoc.Format("UI.Activity.Times", times.dailyCount) or text
end

local function Show()
    local all = Activities.All()
    chosen = chosen or all[1]
    rows = {}
    Widgets.FillLines(List, all, function(id, line)
        rows[id] = line
        return Activities.Name(id), State(id), function()
            chosen = id
            Show()
        end, id == chosen
    end)
    Widgets.SetText(Text, chosen and About(chosen) or "")
    if not chosen then return end
    local buttons = {{MyLoc.Get("UI.Dungeon.Enter"), function() Activities.Enter(chosen) end}}
    if Activities.Current() == chosen then buttons = {{MyLoc.Get("UI.Arena.Leave"), Activities.Leave}} end
    local digs = Activities.DigsLeft(chosen)
    if digs > 0 then
        table.insert(buttons, {MyLoc.Format("UI.Activity.Dig", digs), function() Activities.Dig(chosen) end})
    end
    table.insert(buttons, {MyLoc.Get("UI.Arena.Title"), function() QEND.MainPanelMgr.Instance:ShowDialog("UIArena") end})
    Widgets.FillButtons(Buttons, buttons)
end

-- The rows show how long it takes until an activity opens.
Update = Widgets.EachSecond(self, function()
    for id, line in pairs(rows) do Widgets.SetText(line, State(id), "Note") end
end)

OnRegisterEvent, OnRemoveEvent = Widgets.ListenFunctions {
    [GameEvent.GE_CC_ActivityUpdate] = Show,
    [GameEvent.GE_CC_WorldBossUpdate] = Show,
    [GameEvent.GE_CC_WorldBossGetReward] = Show,
    [GameEvent.GE_SC_Activity] = Show,
}

function OnShow()
    chosen = Activities.Current() ~= 0 and Activities.Current() or Activities.WithTreasures() or chosen
    activities:Send_CW_WorldBoss()
    activities:Send_CS_GetWaBaoList()
    Show()
end
OnLanguage = Show
