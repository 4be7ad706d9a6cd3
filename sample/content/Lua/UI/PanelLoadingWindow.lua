-- Shows the name of the map to which the player goes.
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND

function OnShow()
    local map = t_map[QEND.MapMgr.Instance.EnterMapId]
    Widgets.SetText(Title, map and QEND.MyLoc.Cfg(map.name) or "")
end
