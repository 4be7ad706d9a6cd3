-- A spark flies to the player from each enemy that he has defeated.
local OnEvent = require "Lua/OnEvent"
local QEND = Native.QEND
local GameEvent, events = QEND.GameEvent, QEND.CoreEntry.gEventMgr

OnEvent(GameEvent.GE_SC_OBJ_DEAD, function(death)
    local actors = QEND.CoreEntry.gActorMgr
    local player, fallen = actors.MainPlayer, death and actors:GetActorByServerID(death.ID)
    if not IsAlive(player) or not IsAlive(fallen) or death.KillerID ~= player.ServerID then return end
    local position, spark = fallen.transform.position, QEND.EventParameter.Get("Effect/ui/uf_jingyan")
    spark.intParameter, spark.intParameter1 = math.floor(position.x + 0.5), math.floor(position.z + 0.5)
    events:TriggerEvent(GameEvent.GE_EFFECT_PICKUP, spark)
end)
