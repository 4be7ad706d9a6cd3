-- The day's work: what there is to do, how often the player can still do it, and the chests for its points. A touch of
-- a row leads to that work.
local Day = require "Lua/Model/Day"
local Dungeons = require "Lua/Model/Dungeons"
local Items = require "Lua/UI/Items"
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local GameEvent, MyLoc, daily = QEND.GameEvent, QEND.MyLoc, QEND.DailyMgr.Instance

local function Show()
    local about = MyLoc.Format("UI.Day.Points", Day.points)
    local nextChest
    for _, chest in ipairs(t_daychest) do nextChest = nextChest or not Day.openedChests[chest.id] and chest end
    about = about .. "\n" .. (nextChest and MyLoc.Format("UI.Day.Next", nextChest.points, Items.RewardText(Items.RewardForLevel(nextChest.reward)))
        or MyLoc.Get("UI.Day.AllTaken"))
    Widgets.SetText(About, about)
    local works = {}
    for id in pairs(daily.list) do
        if t_dailyActivy[id] then table.insert(works, t_dailyActivy[id]) end
    end
    table.sort(works, function(a, b) return a.MissionShortId < b.MissionShortId end)
    Widgets.FillLines(List, works, function(work)
        local timesLeft = daily:GetActivyData(work.id).count
        local note = MyLoc.Format("UI.Day.Left", work.openMaxNum - timesLeft, work.openMaxNum, work.points)
        return MyLoc.Get("UI.Day.Work." .. work.id), note, function()
            self:Close()
            if work.dungeon then Dungeons.Choose(work.dungeon) end
            QEND.MainPanelMgr.Instance:ShowDialog(work.openPanel)
        end
    end)
    local chests = {}
    for _, chest in ipairs(t_daychest) do
        local isOpened = Day.openedChests[chest.id]
        table.insert(chests, {
            MyLoc.Format(isOpened and "UI.Day.Taken" or "UI.Day.Chest", chest.points),
            not isOpened and Day.points >= chest.points and function() Day.OpenChest(chest.id) end or nil,
        })
    end
    Widgets.FillButtons(Buttons, chests)
end

OnRegisterEvent, OnRemoveEvent = Widgets.ListenFunctions {
    [GameEvent.GE_CC_DailyActivy] = Show,
    [GameEvent.GE_SC_HuoYueDu] = Show,
    [GameEvent.GE_SC_HuoYueReward] = Show,
    [GameEvent.GE_PLAYER_LV] = Show,
}
OnShow, OnLanguage = Show, Show
