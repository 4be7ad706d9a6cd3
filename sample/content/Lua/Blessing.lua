-- What lies on a shrine is gone when the player has taken it, until the shrine has rested.
local QEND = Native.QEND
local rests = 30       -- seconds, as where the map has it (t_map)
local model = 100      -- its row in t_buff, above that of the buff that it stands for
local events, gained = QEND.CoreEntry.gEventMgr, QEND.GameEvent.GE_CC_ADDBUFF
local trigger = self.gameObject:GetComponent(QEND.BuffTrigger)

local function Take(_, parameter)
    if parameter.longParameter + model ~= trigger.m_CurrentBuffId then return end
    trigger:ClearModel()
    trigger:Schedule("RefreshBuff", rests)
end

function OnEnable()
    trigger:Schedule("RefreshBuff", 0)
    events:AddListener(gained, Take, false)
end

function OnDisable()
    if IsAlive(events) then events:RemoveListener(gained, Take) end
end
