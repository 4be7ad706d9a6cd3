-- Who has won a crown is told what it is good for, and goes home.
local Hear = require "Lua/Hear"
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local MyLoc = QEND.MyLoc

Hear(QEND.GameEvent.GE_SC_CROWNRESULT, function(_, parameter)
    if parameter.intParameter ~= 0 then return end
    -- He sees the boss fall, unless he leaves before.
    local map = QEND.MapMgr.Instance.EnterMapId
    Widgets.After(QEND.CoreEntry.gEventMgr.gameObject, 2, function()
        if QEND.MapMgr.Instance.EnterMapId ~= map then return end
        Common.ShowTipDlg(MyLoc.Get("UI.Growth.CrownWon"), MyLoc.Get("UI.Growth.CrownWonHint"),
            function() QEND.CrownData.Instance:ReqCrownFightLeave() end, nil, MyLoc.Get("UI.Growth.CrownLeave"), MyLoc.Get("UI.Growth.CrownStay"))
    end)
end)

return {}
