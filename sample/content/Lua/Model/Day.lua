-- The points of the day's work and the chests that they open. `DailyMgr` knows how often each work can still be done.
local OnEvent = require "Lua/OnEvent"
local Items = require "Lua/UI/Items"
local QEND = Native.QEND
local NetMsgDef, GameEvent = QEND.NetMsgDef, QEND.GameEvent

local Day = {points = 0, openedChests = {}}

OnEvent(GameEvent.GE_SC_HuoYueDu, function(day)
    Day.points, Day.openedChests = 0, {}
    for _, done in ipairs(day.list) do
        local work = t_dailyActivy[done.id]
        if work then Day.points = Day.points + work.points * math.min(done.num, work.openMaxNum) end
    end
    for _, chest in ipairs(day.rewardList) do Day.openedChests[chest.id] = true end
end)
OnEvent(GameEvent.GE_SC_HuoYueReward, function(answer)
    if answer.result ~= 0 then return Common.ShowTips(QEND.MyLoc.Get("UI.Day.Refused")) end
    Day.openedChests[answer.id] = true
    Items.ShowRewardOf(t_daychest[answer.id])
end)

-- Returns the first chest that he may open, or nil.
function Day.OpenableChest()
    for _, chest in ipairs(t_daychest) do
        if not Day.openedChests[chest.id] and Day.points >= chest.points then return chest.id end
    end
end

function Day.OpenChest(chest)
    local message = QEND.MsgData_cHuoYueReward()
    message.id = chest
    QEND.CoreEntry.netMgr:send(NetMsgDef.C_HuoYueReward, message)
end

function Day.Reset() Day.points, Day.openedChests = 0, {} end

return Day
