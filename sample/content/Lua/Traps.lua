-- What lies at the place of one of the server's traps hears of it when that one goes off, and so do all who are there. Gives
-- what a script does when it is enabled and disabled.
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND

return function(part, call)
    local function OnSprung(_, parameter)
        local trap = QEND.CoreEntry.gEntityMgr:GetTrapByServerID(parameter.msgParameter.TrapRoleID)
        if not trap then return end
        local at, here = trap.transform.position, part.transform.position
        if math.abs(at.x - here.x) + math.abs(at.z - here.z) < 1 then call() end
    end
    return Widgets.Listen {[QEND.GameEvent.GS_SC_TRIGGERTRAP] = OnSprung}
end
