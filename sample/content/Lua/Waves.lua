-- Leads the player through his map, from one pack of monsters to the next. The game shows an arrow to a zone and waits
-- until he is there (gGameMgr); this script chooses the next zone.
local Dungeons = require "Lua/Model/Dungeons"
local OnEvent = require "Lua/OnEvent"
local QEND = Native.QEND
local core, GameEvent, WTC_TYPE = QEND.CoreEntry, QEND.GameEvent, QEND.WTC_TYPE

local Waves = {}
local ledMap  -- the map in which the player is led, or nil
local layer   -- in a dungeon with layers he is led only to the zone of this layer, else nil

local function Corners(zone)
    return {x = zone[1], y = 0, z = zone[2]}, {x = zone[3], y = 0, z = zone[4]}
end

local function IsIn(zone, position) return position.x > zone[1] and position.x < zone[3] and position.z > zone[2] and position.z < zone[4] end

-- Returns the zone with this number, or nil if it belongs to another layer or lies behind a door that is still shut.
local function FindOpenZone(number)
    local zone, ground, run = t_zone[ledMap][number], t_ground[t_map[ledMap].ground], Dungeons.run
    if not zone or layer and number ~= layer then return end
    for _, gate in ipairs(ground and ground.gates or {}) do
        local closedArea = {gate.from[1], gate.from[2], gate.to[1], gate.to[2]}
        local isShut = (run and run.beatenWaves or 0) < gate.after
        if isShut and IsIn(closedArea, {x = zone[1], z = zone[2]}) then return end
    end
    return zone
end

-- Tells gGameMgr which zone brings the next wave. GE_FuBen_WaveChange asks for it at each wave.
local function SetNextZone(number)
    local zone = FindOpenZone(number)
    local trigger = core.gGameMgr.m_curWaveTriggerInfo
    trigger.trigType = zone and WTC_TYPE.ZONE or WTC_TYPE.DEFAULT
    if not zone then return end
    local from, to = Corners(zone)
    trigger.arg1, trigger.arg2, trigger.arg3 = from.x, from.y, from.z
    trigger.arg4, trigger.arg5, trigger.arg6 = to.x, to.y, to.z
    core.gSceneMgr.curOpenZoneID = number
end

local function LeadToZone(number)
    core.gGameMgr.CurMonsterWaveSeq = number - 1
    SetNextZone(number)
    core.gGameMgr:LoadMonster()
end

-- Leads the player on this map. The panel that has the arrow calls this. Does nothing when he is led there already.
function Waves.Lead(map)
    local nextLayer = Dungeons.NextLayer(map)
    if map == ledMap and nextLayer == layer then return end
    ledMap, layer = map, nextLayer
    local gameManager, zones, firstZone = core.gGameMgr, QEND.MapZoneDesc(), layer or 1
    -- The zone that gGameMgr still waits for becomes an empty one, which nobody can enter.
    gameManager.m_curWaveTriggerInfo.arg1, gameManager.m_curWaveTriggerInfo.arg4 = 1, 0
    gameManager.SetMonsterTips(false)
    core.gSceneMgr.curOpenZoneID = 0
    if not t_zone[map] or not t_zone[map][firstZone] then
        ledMap = nil
        return
    end
    local list = {}
    for number, zone in ipairs(t_zone[map]) do
        list[number] = QEND.OneZoneData()
        list[number].zoneID = number
        list[number].startPos, list[number].endPos = Corners(zone)
    end
    zones.zoneList = list
    core.gGameDBMgr.m_mapZoneMap[map] = zones
    gameManager.CurMonsterGroupId = map
    -- A player may come late into a dungeon: `LeadOn` leads to what lies ahead.
    if not t_map[map].ground then LeadToZone(firstZone) end
end

-- Returns the number of the first zone that still lies ahead of the player, or nil: all ways through dungeons lead
-- north.
local function FirstZoneAhead(position)
    for number in ipairs(t_zone[ledMap]) do
        local zone = FindOpenZone(number)
        if zone and position.z < zone[4] and not IsIn(zone, position) then return number end
    end
end

-- Leads on in a dungeon when no monster is near any more. A player who has been defeated, or has ridden down again, is
-- led there anew. In the automatic fight he is brought there: by himself he finds no way over a lift, and he would
-- ignore monsters for a while that he can't reach from there.
function Waves.LeadOn()
    if ledMap then Waves.Lead(ledMap) end  -- there may be another layer by now
    local player, autoFighter, run = core.gActorMgr.MainPlayer, core.gAutoAIMgr, Dungeons.run
    if not ledMap or not t_map[ledMap].ground or run and run.stars or not IsAlive(player) or player:IsDeath() then return end
    local position, nearDistance = player.transform.position, 15
    for _, monster in ipairs(core.gActorMgr:GetAllMonsterActors()) do
        local monsterPosition = monster.transform.position
        if not monster:IsDeath() and math.abs(monsterPosition.x - position.x) + math.abs(monsterPosition.z - position.z) < nearDistance then return end
    end
    local zoneAhead, isZoneAwaited = FirstZoneAhead(position), core.gGameMgr.m_curWaveTriggerInfo.trigType == WTC_TYPE.ZONE
    if zoneAhead and not (isZoneAwaited and zoneAhead == core.gSceneMgr.curOpenZoneID) then LeadToZone(zoneAhead) end
    local zone = t_zone[ledMap][core.gSceneMgr.curOpenZoneID]
    local mayMove = autoFighter.AutoFight and not autoFighter.StrikesBack and not autoFighter.IsSuspend
    if not zone or not mayMove or player.AutoPathFind or IsIn(zone, position) then return end
    autoFighter:GiveWay()
    local sideOffset = player.ServerID % 3 - 1  -- teammates don't stand inside each other
    player:MoveToPos({x = (zone[1] + zone[3]) / 2 + sideOffset, y = 0, z = (zone[2] + zone[4]) / 2}, true)
end

OnEvent(GameEvent.GE_FuBen_WaveChange, function(_, parameter)
    if ledMap and parameter.intParameter > 0 then SetNextZone(parameter.intParameter) end
end)
OnEvent(GameEvent.GE_AFTER_LOADSCENE, function() ledMap = nil end)

return Waves
