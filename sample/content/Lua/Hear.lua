-- What scripts hear from now on, as long as the game runs; who asks twice hears it twice:
--
--     Hear(GameEvent.GE_SC_HuoYueReward, function(answer) ... end)        -- the server's record
--     Hear(GameEvent.GE_PLAYER_LV, function(_, parameter) ... end)        -- what has no record stands in the parameter
--
-- What is heard for a while only, as by a panel that shows, is for `Widgets.Listen` (Lua/UI/Widgets.lua).
return function(event, call)
    Native.QEND.CoreEntry.gEventMgr:AddListener(event, function(_, parameter)
        call(parameter and parameter.msgParameter, parameter)
    end, false)
end
