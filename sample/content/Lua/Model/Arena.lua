-- The arena: prepares the fighters for a fight that the game shows by itself, and lets them go at each other.
local OnEvent = require "Lua/OnEvent"
local Now = require "Lua/Clock"
local Travel = require "Lua/Travel"
local Widgets = require "Lua/UI/Widgets"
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
    for index, skill in ipairs(skills[job]) do fighter.SkillIDs[index] = skill end
    return fighter
end

local answerDueAt = 0     -- until then he waits for the answer to his challenge, and makes no other
local awaitedAnswers = 0  -- how many answers to `Arena.RequestState` are still to come

function Arena.RequestState()
    awaitedAnswers = awaitedAnswers + 1
    arena:SendReqArenaInfo()
    arena:SendReqArenaList(0)
end

-- Challenges a fighter; `opponent` is an entry of the list. The server may play that one: then it says so, and the game
-- forgets this preparation.
function Arena.Challenge(opponent)
    if Now() < answerDueAt or not Travel.CheckMayLeave() then return end
    answerDueAt = Now() + 5
    require("Lua/Model/QuestRun").End()
    local playerFighter = MakeFighter(player.RoleID, player.Name, player.Job, player.BaseAttr.Level, player.BaseAttr.Power)
    local opponentFighter = MakeFighter(opponent.RoleID, opponent.Name, opponent.Job, player.BaseAttr.Level, opponent.Power)
    opponentFighter.Weapon, opponentFighter.Dress = opponent.Weapon, opponent.Dress
    arena.ArenaFighters[1], arena.ArenaFighters[2] = playerFighter, opponentFighter
    Arena.startHealth = {math.floor(playerFighter.HP), math.floor(opponentFighter.HP)}
    arena.CurHP[1], arena.CurHP[2] = Arena.startHealth[1], Arena.startHealth[2]
    arena.IsArenaFight = true
    Travel.ExpectAnswer()
    arena:SendReqChallenge(opponent.Rank)
end

function Arena.Leave()
    Travel.ExpectAnswer()
    arena:SendReqExitArena()
end

-- The server refuses a challenge by sending the arena's state in place of a fight. So a state that `Arena.RequestState` hasn't
-- asked for is a refusal while the player waits for the answer.
OnEvent(GameEvent.GE_SC_ARENA_INFO, function()
    if awaitedAnswers > 0 then
        awaitedAnswers = awaitedAnswers - 1
    elseif Now() < answerDueAt then
        answerDueAt, arena.IsArenaFight = 0, false
        local cooldown = arena.MeArenaInfo.CD
        Common.ShowTips(cooldown > 0 and MyLoc.Format("UI.Arena.Rests", cooldown) or MyLoc.Get("UI.Arena.Refused"))
    end
end)
OnEvent(GameEvent.GE_BEGIN_LOADSCENE, function() answerDueAt, awaitedAnswers = 0, 0 end)

local function StartFighting(fighter)
    local agent = fighter.gameObject:GetComponent(QEND.PlayerAgent) or fighter.gameObject:AddComponent(QEND.PlayerAgent)
    agent.enabled = true
end

OnEvent(GameEvent.GE_AREAN_SHOW_FIGHT, function()
    local playerActor = core.gActorMgr.MainPlayer
    local opponentActor = core.gActorMgr:GetPlayerActorByServerID(arena.ArenaFighters[2].RoleID)
    if not IsAlive(opponentActor) then return arena:DoSkipFight() end
    local position = playerActor.transform.position
    opponentActor.transform.position = {x = position.x, y = position.y, z = position.z + 10}
    opponentActor.transform.eulerAngles = {x = 0, y = 180, z = 0}
    arena:DoFight()
    StartFighting(playerActor)
    -- The opponent waits until the player's first leap has ended, also at 10 frames a second: it would end inside him if
    -- he came to meet it.
    Widgets.After(opponentActor.gameObject, 1.6, function()
        if not arena.isFightOver then StartFighting(opponentActor) end
    end)
end)

-- When the server plays the opponent, the player has the automatic fight.
OnEvent(GameEvent.GE_FRIST_UI_LOADED, function()
    if arena.IsArena then core.gAutoAIMgr.AutoFight = true end
end)

return Arena
