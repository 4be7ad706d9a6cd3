-- Who hides is seen by nobody but himself, and by himself like a shadow. The server tells by a state bit.
local Hear = require "Lua/Hear"
local QEND = Native.QEND
local hidden = 5

Hear(QEND.GameEvent.GE_STATE_CHANGED, function(change)
    local actor = change.State == hidden and QEND.CoreEntry.gActorMgr:GetActorByServerID(change.RoleID)
    if actor then actor:OnStealthState(change.IsSet ~= 0, false) end
end)
