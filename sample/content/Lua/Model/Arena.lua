-- The arena: prepares the fighters for a fight that the game shows by itself, and lets them go at each other.
local Hear = require "Lua/Hear"
local Now = require "Lua/Clock"
local Travel = require "Lua/Travel"
local QEND = Native.QEND
local core, GameEvent, MyLoc = QEND.CoreEntry, QEND.GameEvent, QEND.MyLoc
local arena, player = QEND.ArenaMgr.Instance, QEND.PlayerData.Instance

local Arena = {health = {1, 1}}  -- the health of both at the beginning

local skills = {{1011, 1012, 3000001}, {1023, 1022, 1021}, {1034, 1033, 1031}, {1043, 1042, 1041}}

-- Makes the player or his opponent for a fight. Their strength follows from their power alone.
local function Fighter(id, name, job, level, power)
    local fighter = QEND.MsgData_sResArenaMemVo()
    fighter.RoleID, fighter.Name, fighter.Job, fighter.Level, fighter.Power = id, name, job, level, power
    fighter.Atk, fighter.Def, fighter.HP = 450 + power * 0.3, 15 + power * 0.01, 2250 + power * 1.25
    fighter.Cri, fighter.DefCri = 10, 10
    for place, skill in ipairs(skills[job]) do fighter.SkillIDs[place] = skill end
    return fighter
end

local answerBy = 0  -- until then he waits for the answer to his challenge, and makes no other
local asked = 0     -- how many answers to `Arena.Ask` are still to come

function Arena.Ask()
    asked = asked + 1
    arena:SendReqArenaInfo()
    arena:SendReqArenaList(0)
end

-- Challenges a fighter; `one` is an entry of the list. The server may play that one: then it says so, and the game
-- forgets this preparation.
function Arena.Challenge(one)
    if Now() < answerBy then return end
    answerBy = Now() + 5
    require("Lua/Model/QuestRun").End()
    local own = Fighter(player.RoleID, player.Name, player.Job, player.BaseAttr.Level, player.BaseAttr.Power)
    local other = Fighter(one.RoleID, one.Name, one.Job, player.BaseAttr.Level, one.Power)
    other.Weapon, other.Dress = one.Weapon, one.Dress
    arena.ArenaFighters[1], arena.ArenaFighters[2] = own, other
    Arena.health = {math.floor(own.HP), math.floor(other.HP)}
    arena.CurHP[1], arena.CurHP[2] = Arena.health[1], Arena.health[2]
    arena.IsArenaFight = true
    Travel.Wait()
    arena:SendReqChallenge(one.Rank)
end

function Arena.Leave()
    Travel.Wait()
    arena:SendReqExitArena()
end

-- The server refuses a challenge by sending the arena's state in place of a fight. So a state that `Arena.Ask` hasn't
-- asked for is a refusal.
Hear(GameEvent.GE_SC_ARENA_INFO, function()
    if asked > 0 then
        asked = asked - 1
    elseif answerBy > 0 then
        answerBy, arena.IsArenaFight = 0, false
        local rests = arena.MeArenaInfo.CD
        Common.ShowTips(rests > 0 and MyLoc.Format("UI.Arena.Rests", rests) or MyLoc.Get("UI.Arena.Refused"))
    end
end)
Hear(GameEvent.GE_BEGIN_LOADSCENE, function() answerBy, asked = 0, 0 end)

local function Fights(body)
    local agent = body.gameObject:GetComponent(QEND.PlayerAgent) or body.gameObject:AddComponent(QEND.PlayerAgent)
    agent.enabled = true
end

Hear(GameEvent.GE_AREAN_SHOW_FIGHT, function()
    local own = core.gActorMgr.MainPlayer
    local other = core.gActorMgr:GetPlayerActorByServerID(arena.ArenaFighters[2].RoleID)
    if not IsAlive(other) then return arena:DoSkipFight() end
    local at = own.transform.position
    other.transform.position = {x = at.x, y = at.y, z = at.z + 10}
    other.transform.eulerAngles = {x = 0, y = 180, z = 0}
    arena:DoFight()
    Fights(own)
    Fights(other)
end)

-- When the server plays the opponent, the player has the automatic fight.
Hear(GameEvent.GE_FRIST_UI_LOADED, function()
    if arena.IsArena then core.gAutoAIMgr.AutoFight = true end
end)

return Arena
