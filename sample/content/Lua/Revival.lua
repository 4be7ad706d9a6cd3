-- What follows when the player has fallen. The program calls one of the three functions whose names begin with "Common", and
-- calls it again while he lies there: the first one when he fights by himself and may also get up so, the last one when another
-- player has beaten him.
local Hear = require "Lua/Hear"
local QEND = Native.QEND
local core, GameEvent, MyLoc = QEND.CoreEntry, QEND.GameEvent, QEND.MyLoc

local function Revive() QEND.NetLogicGame.Instance:SendReqRevive(1, 0) end

-- The question has a reason as long as this is true. Others may help him up, or he may be alive again in the next map; and a
-- dungeon that is over has a question of its own.
local function LiesThere()
    local player, run = core.gActorMgr.MainPlayer, require("Lua/Model/Dungeons").run
    return player and player:IsDeath() and not (run and run.stars)
end
local function AskToRevive(text)
    if LiesThere() then Common.ShowTipSinginDlg(MyLoc.Get("UI.Main.Fallen"), text, Revive, LiesThere) end
end

-- The master if it is a pet, else the same one; none when he has gone.
local function MasterOf(actor)
    if IsAlive(actor) and actor.mActorType == QEND.ActorType.AT_PET then actor = actor.m_MasterActor end
    return IsAlive(actor) and actor.mBaseAttr and actor or nil
end
-- Who hit him last.
local function LastAttacker(actor) return MasterOf(actor and actor.hitActorObject) end
local function IsPlayer(actor) return actor ~= nil and actor.mActorType == QEND.ActorType.AT_REMOTE_PLAYER end

-- Who has beaten the player: the row of a monster, or the same columns of another player.
local function Killer()
    local other = LastAttacker(core.gActorMgr.MainPlayer)
    if not IsPlayer(other) then return other and t_monster[other.ConfigID] end
    return {id = other.ServerID, name = other.mBaseAttr.Name, level = other.mBaseAttr.Level}
end

-- Once a player has beaten another one, their fight is over: for neither does the automatic fight go on.
Hear(GameEvent.GE_PLAYER_DEATH, function(_, parameter)
    local player, fallen = core.gActorMgr.MainPlayer, parameter.goParameter:GetComponent(QEND.ActorObj)
    local winner = LastAttacker(fallen)
    if fallen == player and IsPlayer(winner) or winner == player and IsPlayer(fallen) then
        core.gAutoAIMgr.AutoFight = false
    end
end)

-- Whoever only defends himself while he reads doesn't strike back at a player: two who read would fight until one falls.
Hear(GameEvent.GE_SELECT_TARGET, function(_, parameter)
    local fighter = core.gAutoAIMgr
    if fighter.StrikesBack and IsPlayer(MasterOf(parameter.objParameter)) then fighter.AutoFight = false end
end)

-- Whether he has something better to wear in his bag: that would help him most.
local function HasBetter() return require("Lua/UI/Equipment").HasBetter() end

-- Whether this is the first call for a fall. The program calls again when the server doesn't answer, and that is no new fall.
-- The calls for getting up by himself count apart from those for questions: a quest may get him up after he was asked.
local asked = {}
local function IsNewFall(byItself)
    local before = asked[byItself]
    asked[byItself] = true
    return not before
end
Hear(GameEvent.GE_SC_REVIVE, function(revival)
    if revival.RoleID == QEND.PlayerData.Instance.RoleID and revival.Result == 0 then asked = {} end
end)
Hear(GameEvent.GE_BEGIN_LOADSCENE, function() asked = {} end)

local fellAt  -- where he has fallen last while he fought by himself

-- He gets up at once, and is told what has happened. Whoever falls twice at the same place would do so again and again: then he
-- is asked, and the automatic fight ends.
function CommonRevive()
    -- He only defended himself while he was reading: he would miss that he has fallen.
    if core.gAutoAIMgr.StrikesBack and Common.IsReading() then return CommonReviveSimple() end
    if not IsNewFall(true) then return Revive() end
    local killer, before = Killer(), fellAt
    local at = core.gActorMgr.MainPlayer.transform.position
    fellAt = {map = QEND.MapMgr.Instance.EnterMapId, x = at.x, z = at.z}
    if before and before.map == fellAt.map and math.max(math.abs(before.x - at.x), math.abs(before.z - at.z)) < 15 then
        require("Lua/Model/QuestRun").End()
        core.gAutoAIMgr.AutoFight = false
        local text = HasBetter() and "UI.Main.TooStrongWear" or "UI.Main.TooStrong"
        return AskToRevive(killer and MyLoc.Format(text, killer.name) or MyLoc.Get("UI.Main.FallenAsk"))
    end
    if killer then
        Common.ShowTips(MyLoc.Format(HasBetter() and "UI.Main.FallenWear" or "UI.Main.UpAgain", killer.name, killer.level))
    end
    Revive()
end

local winner, again  -- who has beaten him last, and whether the same one had done so the time before

-- The question also has a hint how to fight. If he falls by the same one again, it tells what would make him stronger.
function CommonReviveSimple()
    local killer = Killer()
    if not killer then return AskToRevive(MyLoc.Get("UI.Main.FallenAsk")) end
    if IsNewFall(false) then winner, again = killer.id, winner == killer.id end
    local text = HasBetter() and "UI.Main.FallenWear" or again and "UI.Main.FallenAgain" or "UI.Main.FallenToMonster"
    AskToRevive(MyLoc.Format(text, killer.name, killer.level))
end

function CommonPKReviveSimple(killer)
    AskToRevive(MyLoc.Format("UI.Main.FallenTo", killer))
end
