-- Plays a sound when the player ends a quest or a dungeon, uses something that heals him, or is defeated.
local OnEvent = require "Lua/OnEvent"
local Items = require "Lua/UI/Items"
local QEND = Native.QEND
local GameEvent = QEND.GameEvent

local questSound, wonSound, lostSound, healingSound, defeatSound = 401, 402, 403, 404, 405  -- ids of sounds
local healingKind = 2                                                                       -- the column "main" of items that heal

local function Play(sound) QEND.CoreEntry.gAudioMgr:PlayUISound(sound) end

OnEvent(GameEvent.GE_CC_QuestRewardResult, function() Play(questSound) end)
OnEvent(GameEvent.GE_SC_DungeonPassResult, function(answer) Play(answer.result > 0 and wonSound or lostSound) end)
OnEvent(GameEvent.GE_BAG_USE_ITEM, function(_, parameter)
    local result, row = parameter.intParameter, Items.Row(parameter.intParameter1)
    if result == 0 and row.main == healingKind and not row.ride then Play(healingSound) end
end)
OnEvent(GameEvent.GE_SC_OBJ_DEAD, function(dead)
    if dead.ID == QEND.PlayerData.Instance.RoleID then Play(defeatSound) end
end)

return {}
