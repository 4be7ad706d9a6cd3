-- A player who has won a crown is told what it is good for, and may go home. The server brings home a player who has
-- fallen.
local OnEvent = require "Lua/OnEvent"
local Travel = require "Lua/Travel"
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local MyLoc = QEND.MyLoc

OnEvent(QEND.GameEvent.GE_SC_CROWNRESULT, function(_, parameter)
    if parameter.intParameter ~= 0 then
        local player = QEND.CoreEntry.gActorMgr.MainPlayer
        if IsAlive(player) and player:IsDeath() then Common.ShowTips(MyLoc.Get("UI.Arena.Lost")) end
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

return {}
