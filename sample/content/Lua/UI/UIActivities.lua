-- Shows the world's activities, the way into them, and the treasures that a defeated boss has left for the player.
local Activities = require "Lua/Model/Activities"
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local GameEvent, MyLoc = QEND.GameEvent, QEND.MyLoc
local activities = QEND.ActivityMgr.Instance

local chosenId, rows = nil, {}

local function StateText(id)
    if Activities.IsOpen(id) then return MyLoc.Get("UI.Activity.Open") end
    local secondsLeft = Activities.SecondsUntilOpen(id)
    return MyLoc.Format("UI.Activity.Opens", ("%d:%02d"):format(secondsLeft // 60, secondsLeft % 60))
end

local function AboutText(id)
    local text = MyLoc.Get("UI.Activity.About." .. id)
    local boss, visits = activities.worldBossList[id], activities.list2[id]
    if boss and boss.roleId ~= 0 then text = text .. "\n" .. MyLoc.Format("UI.Activity.Winner", (QEND.PlayerData.GetPlayerName(boss.roleName))) end
    return visits and text .. "\n" .. MyLoc.Format("UI.Activity.Times", visits.dailyCount) or text
end

local function Show()
    local ids = Activities.All()
    chosenId = chosenId or ids[1]
    rows = {}
    Widgets.FillLines(List, ids, function(id, line)
        rows[id] = line
        return Activities.Name(id), StateText(id), function()
            chosenId = id
            Show()
        end, id == chosenId
    end)
    Widgets.SetText(Text, chosenId and AboutText(chosenId) or "")
    if not chosenId then return end
    local buttons = {{MyLoc.Get("UI.Dungeon.Enter"), function() Activities.Enter(chosenId) end, isGolden = Activities.IsOpen(chosenId)}}
    if Activities.CurrentId() == chosenId then buttons = {{MyLoc.Get("UI.Arena.Leave"), Activities.Leave}} end
    table.insert(buttons, {MyLoc.Get("UI.Arena.Title"), function() QEND.MainPanelMgr.Instance:ShowDialog("UIArena") end})
    -- The button for digging stands last and vanishes with the last treasure, so no other one comes under the finger.
    local digs = Activities.DigsLeft(chosenId)
    if digs > 0 then
        table.insert(buttons, {MyLoc.Format("UI.Activity.Dig", digs), function() Activities.Dig(chosenId) end, isGolden = true})
    end
    Widgets.FillButtons(Buttons, buttons)
end

-- The rows show how long it takes until an activity opens.
Update = Widgets.EachSecond(self, function()
    for id, line in pairs(rows) do Widgets.SetText(line, StateText(id), "Note") end
end)

OnRegisterEvent, OnRemoveEvent = Widgets.ListenFunctions {
    [GameEvent.GE_CC_ActivityUpdate] = Show,
    [GameEvent.GE_CC_WorldBossUpdate] = Show,
    [GameEvent.GE_CC_WorldBossGetReward] = Show,
    [GameEvent.GE_SC_Activity] = Show,
}

function OnShow()
    chosenId = Activities.CurrentId() ~= 0 and Activities.CurrentId() or Activities.FindWithTreasures() or chosenId
    activities:Send_CW_WorldBoss()
    activities:Send_CS_GetWaBaoList()
    Show()
end
OnLanguage = Show
