-- Leads the player through his map, from one pack of monsters to the next: the stage waits for him in a zone and shows the
-- arrow, here is told which zone that is.
local Dungeons = require "Lua/Model/Dungeons"
local Hear = require "Lua/Hear"
local QEND = Native.QEND
local core, GameEvent, WTC_TYPE = QEND.CoreEntry, QEND.GameEvent, QEND.WTC_TYPE

local Waves = {}
local led    -- the map in which he is led
local layer  -- where layers follow each other, he is led to this one alone

local function Corners(zone)
    return {x = zone[1], y = 0, z = zone[2]}, {x = zone[3], y = 0, z = zone[4]}
end

-- The stage asks at each wave what brings the next one.
local function Await(number)
    local zone = (not layer or number == layer) and t_zone[led][number]
    local trigger = core.gGameMgr.m_curWaveTriggerInfo
    trigger.trigType = zone and WTC_TYPE.ZONE or WTC_TYPE.DEFAULT
    if not zone then return end
    local from, to = Corners(zone)
    trigger.arg1, trigger.arg2, trigger.arg3 = from.x, from.y, from.z
    trigger.arg4, trigger.arg5, trigger.arg6 = to.x, to.y, to.z
    core.gSceneMgr.curOpenZoneID = number
end

-- For the panel that has the arrow. Nothing happens when the player is led there already.
function Waves.Lead(map)
    local next = Dungeons.Layer(map)
    if map == led and next == layer then return end
    led, layer = map, next
    local stage, zones, first = core.gGameMgr, QEND.MapZoneDesc(), layer or 1
    if not t_zone[map] or not t_zone[map][first] then
        -- What waited in the map before can't be reached any more.
        led = nil
        stage.m_curWaveTriggerInfo.arg1, stage.m_curWaveTriggerInfo.arg4 = 1, 0
        return stage.SetMonsterTips(false)
    end
    local list = {}
    for number, zone in ipairs(t_zone[map]) do
        list[number] = QEND.OneZoneData()
        list[number].zoneID = number
        list[number].startPos, list[number].endPos = Corners(zone)
    end
    zones.zoneList = list
    core.gGameDBMgr.m_mapZoneMap[map] = zones
    stage.CurMonsterGroupId = map
    stage.CurMonsterWaveSeq = first - 1
    Await(first)
    stage:LoadMonster()
end

-- Who lets the game fight goes on in a dungeon when nobody is near any more: by himself he finds no way over a lift, and
-- whoever he can't reach from there he would leave alone for a while.
function Waves.Follow()
    if led then Waves.Lead(led) end  -- there may be another layer by now
    local player, fighter = core.gActorMgr.MainPlayer, core.gAutoAIMgr
    local zone = led and t_map[led].ground and t_zone[led][core.gSceneMgr.curOpenZoneID]
    if not zone or not fighter.AutoFight or fighter.IsSuspend then return end
    if not IsAlive(player) or player:IsDeath() or player.AutoPathFind then return end
    local at, near = player.transform.position, 15
    for _, monster in ipairs(core.gActorMgr:GetAllMonsterActors()) do
        local there = monster.transform.position
        if not monster:IsDeath() and math.abs(there.x - at.x) + math.abs(there.z - at.z) < near then return end
    end
    if at.x > zone[1] and at.x < zone[3] and at.z > zone[2] and at.z < zone[4] then return end
    fighter:GiveWay()
    local beside = player.ServerID % 3 - 1  -- mates don't stand inside each other
    player:MoveToPos({x = (zone[1] + zone[3]) / 2 + beside, y = 0, z = (zone[2] + zone[4]) / 2}, true)
end

Hear(GameEvent.GE_FuBen_WaveChange, function(_, parameter)
    if led and parameter.intParameter > 0 then Await(parameter.intParameter) end
end)
Hear(GameEvent.GE_AFTER_LOADSCENE, function() led = nil end)

return Waves
