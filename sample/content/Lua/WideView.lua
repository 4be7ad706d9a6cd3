-- Shows more of the map while the player stands above its ground, which lies at 0.
local QEND = Native.QEND
local core, GameEvent = QEND.CoreEntry, QEND.GameEvent
local isWide = false

local function SetWideView(wide)
    if wide == isWide then return end
    isWide = wide
    core.gEventMgr:TriggerEvent(wide and GameEvent.GE_CAMERA_EVENT_HEIGHT_ACTIVE or GameEvent.GE_CAMERA_EVENT_HEIGHT_DISABLE)
end

function Update()
    local player = core.gActorMgr.MainPlayer
    SetWideView(player ~= nil and player.transform.position.y > 0.1)
end

function OnDisable() SetWideView(false) end
