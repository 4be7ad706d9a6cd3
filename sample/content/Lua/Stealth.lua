-- A hidden player is seen by nobody but himself, and looks like a shadow to himself. The server tells this by a state
-- bit.
local Hear = require "Lua/Hear"
local QEND = Native.QEND
local hidden = 5

Hear(QEND.GameEvent.GE_STATE_CHANGED, function(change)
    local actor = change.State == hidden and QEND.CoreEntry.gActorMgr:GetActorByServerID(change.RoleID)
    if actor then actor:OnStealthState(change.IsSet ~= 0, false) end
end)
