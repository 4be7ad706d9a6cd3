-- A player who has won a crown is told what it is good for, and may go home. The server brings home a player who has
-- fallen, and he is told there: a message would not outlast the change of map.
local OnEvent = require "Lua/OnEvent"
local Travel = require "Lua/Travel"
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local GameEvent, MyLoc = QEND.GameEvent, QEND.MyLoc

local hasFallen = false  -- whether he has fallen and isn't told yet

OnEvent(GameEvent.GE_SC_CROWNRESULT, function(_, parameter)
    if parameter.intParameter ~= 0 then
        local player = QEND.CoreEntry.gActorMgr.MainPlayer
        hasFallen = hasFallen or IsAlive(player) and player:IsDeath()
        return
    end
    -- He sees the boss fall first, unless he leaves before.
    local map = QEND.MapMgr.Instance.EnterMapId
    local function Leave()
        Travel.ExpectAnswer()
        QEND.CrownData.Instance:ReqCrownFightLeave()
    end
    Widgets.After(QEND.CoreEntry.gEventMgr.gameObject, 2, function()
        if QEND.MapMgr.Instance.EnterMapId ~= map then return end
        Common.ShowTipDlg(MyLoc.Get("UI.Growth.CrownWon"), MyLoc.Get("UI.Growth.CrownWonHint"), Leave, nil,
            MyLoc.Get("UI.Growth.CrownLeave"), MyLoc.Get("UI.Growth.CrownStay"))
    end)
end)

OnEvent(GameEvent.GE_FRIST_UI_LOADED, function()
    if hasFallen then Common.ShowTipSinginDlg(MyLoc.Get("UI.Arena.Lost"), MyLoc.Get("UI.Growth.CrownLostHint")) end
    hasFallen = false
end)

return {Reset = function() hasFallen = false end}
