-- Whom the spikes strike the server decides: all who are there see them shoot up.
local QEND = Native.QEND
local core, sprung = QEND.CoreEntry, QEND.GameEvent.GS_SC_TRIGGERTRAP

local function Strike(_, parameter)
    local trap = core.gEntityMgr:GetTrapByServerID(parameter.msgParameter.TrapRoleID)
    if not trap then return end
    local at, here = trap.transform.position, self.transform.position
    if math.abs(at.x - here.x) + math.abs(at.z - here.z) < 1 then
        self.gameObject:GetComponent(QEND.TriggerTrap):damagePlayer()
    end
end

function OnEnable() core.gEventMgr:AddListener(sprung, Strike, false) end

function OnDisable()
    if IsAlive(core.gEventMgr) then core.gEventMgr:RemoveListener(sprung, Strike) end
end
