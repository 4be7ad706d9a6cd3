-- Camps of the maps (t_camp): ground and flag are the enemies' while one of them lives, and the player's when he has
-- beaten them all, or comes near when somebody else has. Everybody can gather there then.
local OnEvent = require "Lua/OnEvent"
local QEND = Native.QEND
local core, GameEvent, CampType = QEND.CoreEntry, QEND.GameEvent, QEND.CampType

local sides = {}           -- the present side of each camp of this map, by its id
local explainedCamps = {}  -- the camps of this map whose green flag the player has had explained

local function RaiseSideEvent(event, id, side, camp)
    local parameter = QEND.EventParameter.Get(side)
    parameter.longParameter = id
    if camp then
        parameter.intParameter1, parameter.intParameter2 = camp.x * 1000, camp.z * 1000
        parameter.floatParameter = camp.size
    end
    core.gEventMgr:TriggerEvent(event, parameter)
end

local function IsInside(camp, object)
    local position = object.transform.position
    return (position.x - camp.x) ^ 2 + (position.z - camp.z) ^ 2 <= camp.size ^ 2
end

local function SideOf(point, campSide)
    local isForEverybody = campSide == CampType.ME and t_collection[point.ConfigID].click == 1
    return isForEverybody and CampType.NEUTRAL or campSide
end

local function SetCampSide(id, camp, side)
    if sides[id] == side then return end
    if sides[id] then RaiseSideEvent(GameEvent.GE_CAMP_UPDATE, id, side) else RaiseSideEvent(GameEvent.GE_CAMP_ENER, id, side, camp) end
    sides[id] = side
    for _, point in ipairs(core.gEntityMgr:GetAllCollections()) do
        if IsInside(camp, point) then RaiseSideEvent(GameEvent.GE_COLLECTION_UPDATE, point.ServerID, SideOf(point, side)) end
    end
end

-- Finds out who holds those camps of this map for which `isAffected` returns true. The monster `fallenMonster` counts no more.
local function UpdateCamps(isAffected, fallenMonster)
    local map, alive = QEND.MapMgr.Instance:GetCurSceneID(), {}
    for _, monster in ipairs(core.gActorMgr:GetAllMonsterActors()) do
        if monster ~= fallenMonster and not monster:IsDeath() then alive[monster.ConfigID] = true end
    end
    for id, camp in pairs(t_camp) do
        if camp.map == map and isAffected(camp) then SetCampSide(id, camp, alive[camp.monster] and CampType.ENEMY or CampType.ME) end
    end
end

-- Tells the player, once on each visit to the map, that the camp is his now.
local function AnnounceWonCamp(monster)
    for id, side in pairs(sides) do
        if side == CampType.ME and t_camp[id].monster == monster and not explainedCamps[id] then
            explainedCamps[id] = true
            Common.ShowTips(QEND.MyLoc.Get("UI.Camp.Yours"))
        end
    end
end

local function OnMonsterLoaded(_, parameter)
    local monster = parameter and parameter.objParameter
    if monster then UpdateCamps(function(camp) return camp.monster == monster.ConfigID end) end
end

local function OnMonsterDeath(_, parameter)
    local body = parameter and parameter.goParameter
    local fallen = body and body:GetComponent(QEND.MonsterObj)
    if not fallen then return end
    UpdateCamps(function(camp) return camp.monster == fallen.ConfigID end, fallen)
    AnnounceWonCamp(fallen.ConfigID)
end

local function OnPlayerMoved(_, parameter)
    local position = parameter.objParameter
    UpdateCamps(function(camp) return math.abs(camp.x - position.x) + math.abs(camp.z - position.z) < 3 * camp.size end)
end

-- Gives something to gather that appears later to the side that has its camp by then.
local function OnCollectionCreated(_, parameter)
    local point = parameter and parameter.objParameter
    if not point then return end
    for id, side in pairs(sides) do
        if IsInside(t_camp[id], point) then point:Change(SideOf(point, side)) end
    end
end

local function ForgetCamps() sides, explainedCamps = {}, {} end

OnEvent(GameEvent.GE_BEGIN_LOADSCENE, ForgetCamps)
OnEvent(GameEvent.GE_OBJ_CLEAR, ForgetCamps)
OnEvent(GameEvent.GE_MONSTER_LOADED, OnMonsterLoaded)
OnEvent(GameEvent.GE_MONSTER_DEATH, OnMonsterDeath)
OnEvent(GameEvent.GE_PLAYER_MOVE_POSITION, OnPlayerMoved)
OnEvent(GameEvent.GE_COLLECT_INFO_CREATE, OnCollectionCreated)
