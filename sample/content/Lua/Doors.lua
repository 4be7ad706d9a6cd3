-- Opens the doors of a dungeon at the server's word. A door's number is how many waves have to be beaten before.
local QEND = Native.QEND
local events, GameEvent = QEND.CoreEntry.gEventMgr, QEND.GameEvent

local function OnStep(_, parameter)
    for _, child in ipairs(self.gameObject:Children()) do
        local door = child:GetComponent(QEND.Door)
        if door and door.m_id > 0 and not door:IsOpen() and parameter.msgParameter.stepId >= door.m_id then door:Open() end
    end
end

function Awake() events:AddListener(GameEvent.GE_SC_StoryStep, OnStep, false) end
function OnDestroy()
    if IsAlive(events) then events:RemoveListener(GameEvent.GE_SC_StoryStep, OnStep) end
end
