-- Decides what happens after the player's defeat. The program calls one of the three functions whose names begin with
-- "Common", and calls it again while he lies there: `CommonRevive` when the automatic fight is on and may also revive
-- him, `CommonPKReviveSimple` when another player has beaten him, else `CommonReviveSimple`.
local OnEvent = require "Lua/OnEvent"
local QEND = Native.QEND
local core, GameEvent, MyLoc = QEND.CoreEntry, QEND.GameEvent, QEND.MyLoc

local function Revive() QEND.NetLogicGame.Instance:SendReqRevive(1, 0) end

-- Returns whether the question about a revival still has a reason. Other players may revive him, or he may be alive
-- again on the next map; and a dungeon that is over has its own question.
local function NeedsRevival()
    local player, run = core.gActorMgr.MainPlayer, require("Lua/Model/Dungeons").run
    return player and player:IsDeath() and not (run and run.stars)
end
local function AskToRevive(text)
    if NeedsRevival() then Common.ShowTipSinginDlg(MyLoc.Get("UI.Main.Fallen"), text, Revive, NeedsRevival) end
end

-- Returns the master of a pet, and any other actor itself, or nil when he has gone.
local function MasterOf(actor)
    if IsAlive(actor) and actor.mActorType == QEND.ActorType.AT_PET then actor = actor.m_MasterActor end
    return IsAlive(actor) and actor.mBaseAttr and actor or nil
end
-- Returns who has hit this actor last, or nil.
local function LastAttacker(actor) return MasterOf(actor and actor.hitActorObject) end
local function IsPlayer(actor) return actor ~= nil and actor.mActorType == QEND.ActorType.AT_REMOTE_PLAYER end

-- Returns the id, name and level of the monster or player who has beaten the player. The level is that of the fight, as
-- shown by the bar of a boss: a boss who has grown has another one than his row.
local function Killer()
    local other = LastAttacker(core.gActorMgr.MainPlayer)
    if not other then return end
    local who = IsPlayer(other) and {id = other.ServerID, name = other.mBaseAttr.Name} or t_monster[other.ConfigID]
    return who and {id = who.id, name = who.name, level = other.mBaseAttr.Level}
end

-- When a player has beaten another one, their fight is over: the automatic fight ends for both.
OnEvent(GameEvent.GE_PLAYER_DEATH, function(_, parameter)
    local player, fallen = core.gActorMgr.MainPlayer, parameter.goParameter:GetComponent(QEND.ActorObj)
    local winner = LastAttacker(fallen)
    if fallen == player and IsPlayer(winner) or winner == player and IsPlayer(fallen) then
        core.gAutoAIMgr.AutoFight = false
    end
end)

-- A player who only defends himself while he reads doesn't attack another player: two such players would fight until
-- one is defeated.
OnEvent(GameEvent.GE_SELECT_TARGET, function(_, parameter)
    local autoFighter = core.gAutoAIMgr
    if autoFighter.StrikesBack and IsPlayer(MasterOf(parameter.objParameter)) then autoFighter.AutoFight = false end
end)

-- Returns whether the player has better equipment in his bag: to wear it would help him most.
local function HasBetterEquipment() return require("Lua/UI/Equipment").HasBetterInBag() end

-- Returns the key of the text about a defeat: what he may lose by it comes first, then what would help him most.
local function DefeatTextKey(defaultKey)
    if require("Lua/Model/Activities").MayLoseDamage() then return "UI.Main.FallenLoss" end
    return HasBetterEquipment() and "UI.Main.FallenWear" or defaultKey
end

-- Returns whether this is the first call for a defeat. The program calls again when the server doesn't answer, and that
-- is no new defeat. The calls for automatic revivals count apart from those for questions: a quest may revive him after
-- he was asked.
local handledDefeats = {}
local function RecordNewDefeat(isAutomatic)
    local wasHandled = handledDefeats[isAutomatic]
    handledDefeats[isAutomatic] = true
    return not wasHandled
end
OnEvent(GameEvent.GE_SC_REVIVE, function(revival)
    if revival.RoleID == QEND.PlayerData.Instance.RoleID and revival.Result == 0 then handledDefeats = {} end
end)
OnEvent(GameEvent.GE_BEGIN_LOADSCENE, function() handledDefeats = {} end)

local lastDefeat  -- where he was last defeated in an automatic fight

-- Revives the player at once, and tells him what has happened. After two defeats at the same place there would be more
-- and more of them: so he is asked, and the automatic fight ends.
function CommonRevive()
    -- The player only defended himself while he was reading, and would miss his defeat.
    if core.gAutoAIMgr.StrikesBack and Common.HasOpenWindow() then return CommonReviveSimple() end
    if not RecordNewDefeat(true) then return Revive() end
    local killer, previousDefeat = Killer(), lastDefeat
    local position = core.gActorMgr.MainPlayer.transform.position
    lastDefeat = {map = QEND.MapMgr.Instance.EnterMapId, x = position.x, z = position.z}
    if previousDefeat and previousDefeat.map == lastDefeat.map and math.max(math.abs(previousDefeat.x - position.x), math.abs(previousDefeat.z - position.z)) < 15 then
        require("Lua/Model/QuestRun").End()
        core.gAutoAIMgr.AutoFight = false
        local text = HasBetterEquipment() and "UI.Main.TooStrongWear" or "UI.Main.TooStrong"
        return AskToRevive(killer and MyLoc.Format(text, killer.name) or MyLoc.Get("UI.Main.FallenAsk"))
    end
    if killer then
        Common.ShowTips(MyLoc.Format(DefeatTextKey "UI.Main.UpAgain", killer.name, killer.level))
    end
    Revive()
end

local lastKillerId, isSameKiller  -- who has beaten him last, and whether the same enemy had done so the time before

-- Asks the player whether to revive him, with a hint how to fight. After a second defeat by the same enemy, the hint
-- tells what would make him stronger.
function CommonReviveSimple()
    local killer = Killer()
    if not killer then return AskToRevive(MyLoc.Get("UI.Main.FallenAsk")) end
    if RecordNewDefeat(false) then lastKillerId, isSameKiller = killer.id, lastKillerId == killer.id end
    local text = DefeatTextKey(isSameKiller and "UI.Main.FallenAgain" or "UI.Main.FallenToMonster")
    AskToRevive(MyLoc.Format(text, killer.name, killer.level))
end

function CommonPKReviveSimple(killer)
    AskToRevive(MyLoc.Format("UI.Main.FallenTo", killer))
end
