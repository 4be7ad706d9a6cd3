-- Calls a function for each event of a kind, as long as the game runs:
--
--     OnEvent(GameEvent.GE_SC_HuoYueReward, function(answer) ... end)        -- the server's record
--     OnEvent(GameEvent.GE_PLAYER_LV, function(_, parameter) ... end)        -- events without a record have a parameter
--
-- A second call for the same event adds another function. Panels that listen only while they are open use
-- `Widgets.ListenFunctions` (Lua/UI/Widgets.lua).
return function(event, call)
    Native.QEND.CoreEntry.gEventMgr:AddListener(event, function(_, parameter)
        call(parameter and parameter.msgParameter, parameter)
    end, false)
end
