-- For parts of a scene that lie where the server has a trap: `call` is called when that trap goes off, for every player
-- there. Returns the functions `OnEnable` and `OnDisable` for the part's script.
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND

return function(part, call)
    local function OnTrapTriggered(_, parameter)
        local trap = QEND.CoreEntry.gEntityMgr:GetTrapByServerID(parameter.msgParameter.TrapRoleID)
        if not trap then return end
        local trapPosition, partPosition = trap.transform.position, part.transform.position
        if math.abs(trapPosition.x - partPosition.x) + math.abs(trapPosition.z - partPosition.z) < 1 then call() end
    end
    return Widgets.ListenFunctions {[QEND.GameEvent.GS_SC_TRIGGERTRAP] = OnTrapTriggered}
end
