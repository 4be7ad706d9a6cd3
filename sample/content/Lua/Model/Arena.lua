-- The arena: prepares the fighters for a fight that the game shows by itself, and lets them go at each other.
local OnEvent = require "Lua/OnEvent"
local Now = require "Lua/Clock"
local Travel = require "Lua/Travel"
local QEND = Native.QEND
local core, GameEvent, MyLoc = QEND.CoreEntry, QEND.GameEvent, QEND.MyLoc
local arena, player = QEND.ArenaMgr.Instance, QEND.PlayerData.Instance

local Arena = {startHealth = {1, 1}}  -- the health of both at the beginning

local skills = {{1011, 1012, 3000001}, {1023, 1022, 1021}, {1034, 1033, 1031}, {1043, 1042, 1041}}

-- Makes the player or his opponent for a fight. Their strength follows from their power alone.
local function MakeFighter(id, name, job, level, power)
    local fighter = QEND.MsgData_sResArenaMemVo()
    fighter.RoleID, fighter.Name, fighter.Job, fighter.Level, fighter.Power = id, name, job, level, power
    fighter.Atk, fighter.Def, fighter.HP = 450 + power * 0.3, 15 + power * 0.01, 2250 + power * 1.25
    fighter.Cri, fighter.DefCri = 10, 10
    for place, skill in ipairs(skills[job]) do fighter.SkillIDs[place] = skill end
    return fighter
end

local answerBy = 0        -- until then he waits for the answer to his challenge, and makes no other
local awaitedAnswers = 0  -- how many answers to `Arena.RequestState` are still to come

function Arena.RequestState()
    awaitedAnswers = awaitedAnswers + 1
    arena:SendReqArenaInfo()
    arena:SendReqArenaList(0)
end

-- Challenges a fighter; `one` is an entry of the list. The server may play that one: then it says so, and the game
-- forgets this preparation.
function Arena.Challenge(one)
    if Now() < answerBy then return end
    answerBy = Now() + 5
    require("Lua/Model/QuestRun").End()
    local own = MakeFighter(player.RoleID, player.Name, player.Job, player.BaseAttr.Level, player.BaseAttr.Power)
    local other = MakeFighter(one.RoleID, one.Name, one.Job, player.BaseAttr.Level, one.Power)
    other.Weapon, other.Dress = one.Weapon, one.Dress
    arena.ArenaFighters[1], arena.ArenaFighters[2] = own, other
    Arena.startHealth = {math.floor(own.HP), math.floor(other.HP)}
    arena.CurHP[1], arena.CurHP[2] = Arena.startHealth[1], Arena.startHealth[2]
    arena.IsArenaFight = true
    Travel.ExpectAnswer()
    arena:SendReqChallenge(one.Rank)
end

function Arena.Leave()
    Travel.ExpectAnswer()
    arena:SendReqExitArena()
end

-- The server refuses a challenge by sending the arena's state in place of a fight. So a state that `Arena.RequestState` hasn't
-- asked for is a refusal.
OnEvent(GameEvent.GE_SC_ARENA_INFO, function()
    if awaitedAnswers > 0 then
        awaitedAnswers = awaitedAnswers - 1
    elseif answerBy > 0 then
        answerBy, arena.IsArenaFight = 0, false
        local cooldown = arena.MeArenaInfo.CD
        Common.ShowTips(cooldown > 0 and MyLoc.Format("UI.Arena.Rests", cooldown) or MyLoc.Get("UI.Arena.Refused"))
    end
end)
OnEvent(GameEvent.GE_BEGIN_LOADSCENE, function() answerBy, awaitedAnswers = 0, 0 end)

local function StartFighting(body)
    local agent = body.gameObject:GetComponent(QEND.PlayerAgent) or body.gameObject:AddComponent(QEND.PlayerAgent)
    agent.enabled = true
end

OnEvent(GameEvent.GE_AREAN_SHOW_FIGHT, function()
    local own = core.gActorMgr.MainPlayer
    local other = core.gActorMgr:GetPlayerActorByServerID(arena.ArenaFighters[2].RoleID)
    if not IsAlive(other) then return arena:DoSkipFight() end
    local at = own.transform.position
    other.transform.position = {x = at.x, y = at.y, z = at.z + 10}
    other.transform.eulerAngles = {x = 0, y = 180, z = 0}
    arena:DoFight()
    StartFighting(own)
    StartFighting(other)
end)

-- When the server plays the opponent, the player has the automatic fight.
OnEvent(GameEvent.GE_FRIST_UI_LOADED, function()
    if arena.IsArena then core.gAutoAIMgr.AutoFight = true end
end)

return Arena
