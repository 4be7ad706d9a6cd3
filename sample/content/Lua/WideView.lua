-- Shows more of the map while the player stands above its ground, which lies at 0.
local QEND = Native.QEND
local core, GameEvent = QEND.CoreEntry, QEND.GameEvent
local up = false

local function Climb(now)
    if now == up then return end
    up = now
    core.gEventMgr:TriggerEvent(now and GameEvent.GE_CAMERA_EVENT_HEIGHT_ACTIVE or GameEvent.GE_CAMERA_EVENT_HEIGHT_DISABLE)
end

function Update()
    local player = core.gActorMgr.MainPlayer
    Climb(player ~= nil and player.transform.position.y > 0.1)
end

function OnDisable() Climb(false) end
