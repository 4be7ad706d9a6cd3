-- What lies at the place of one of the server's traps hears of it when that one goes off, and so do all who are there. Gives
-- what a script does when it is enabled and disabled.
local QEND = Native.QEND
local core, sprung = QEND.CoreEntry, QEND.GameEvent.GS_SC_TRIGGERTRAP

return function(part, call)
    local function Hear(_, parameter)
        local trap = core.gEntityMgr:GetTrapByServerID(parameter.msgParameter.TrapRoleID)
        if not trap then return end
        local at, here = trap.transform.position, part.transform.position
        if math.abs(at.x - here.x) + math.abs(at.z - here.z) < 1 then call() end
    end
    return function() core.gEventMgr:AddListener(sprung, Hear, false) end, function()
        if IsAlive(core.gEventMgr) then core.gEventMgr:RemoveListener(sprung, Hear) end
    end
end
