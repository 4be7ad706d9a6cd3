-- What the game asks scripts to show: short messages and questions. The panels behind them have scripts of their own.

local Now = require "Lua/Clock"

Common = {toldAt = 0}  -- when he was told or asked something last

local function Open(name, ...)
    Common.toldAt = Now()
    local panel = Native.QEND.MainPanelMgr.Instance:ShowDialog(name)
    if not panel then return end
    panel:GetEnvTable().Fill(...)
    return panel
end

-- Who asks goes another way when he hears that nobody will answer.
local function OpenQuestion(...)
    if not Open("UICommonTk", ...) then error("there is no panel for questions") end
end

function Common.ShowTips(text)
    Open("TipShowUI", text)
end

Common.ShowNotice = Common.ShowTips

-- Whether he has a window open.
function Common.IsReading()
    local top = Native.QEND.MainPanelMgr.Instance:GetTopUI()
    return top ~= nil and top.PanelName ~= "UIMain"
end

-- What stands before the name of a VIP.
function Common.GetVipScColor(level)
    return ("<color=#FFD23C>VIP%d</color>"):format(level)
end

-- How power is written; a whole number.
function Common.PowerToText(power)
    return ("%.0f"):format(power)
end

-- He cannot transform yet.
function Common.TipHeroModelShow()
    Common.ShowTips(Native.QEND.MyLoc.Get("UI.Skill.NoTransformation"))
end

-- The actions may be nil, and so may the texts of the buttons. `holds` tells whether the question still has a reason;
-- without it, it waits for the answer.
function Common.ShowTipDlg(title, text, ok, cancel, okText, cancelText, holds)
    OpenQuestion(title, text, {text = okText, action = ok}, {text = cancelText, action = cancel}, holds)
end

-- Whatever can't be taken back asks here first. `key` is the text of what he wants to do; the question is that of `key` and
-- "Ask", with the other arguments in it.
function Common.Ask(key, action, ...)
    local MyLoc = Native.QEND.MyLoc
    Common.ShowTipDlg(MyLoc.Get(key), ... and MyLoc.Format(key .. "Ask", ...) or MyLoc.Get(key .. "Ask"), action)
end

-- With one button.
function Common.ShowTipSinginDlg(title, text, ok, holds)
    OpenQuestion(title, text, {action = ok}, nil, holds)
end

-- Calls `done` after this time, unless the bar is closed before. The player has his hands full meanwhile.
function Common.ShowSliderProgress(title, milliseconds, done)
    local player = Native.QEND.CoreEntry.gActorMgr.MainPlayer
    if player then player:ChangeState(Native.QEND.ACTOR_STATE.AS_COLLECT) end
    Open("TipProgress", title, milliseconds, done)
end

-- What may be shown, and what actions are: Lua/UI/UIItemTip.
function Common.ShowItem(item, ...)
    Open("UIItemTip", item, ...)
end

-- What a boss may leave, when it is touched on his bar.
Common.ShowItemTips = Common.ShowItem

-- Another player, by his id.
function Common.ShowPerson(id)
    if id ~= Native.QEND.PlayerData.Instance.RoleID then Open("UIPerson", id) end
end

-- What one can do with another player.
function Common.Meet(id, name, level)
    require("Lua/UI/People/Friends").Meet(id, name, level)
    Native.QEND.MainPanelMgr.Instance:ShowDialog("UIPeople"):GetEnvTable().OpenAt(1, id)
end

-- What a touched link in a text leads to: those of this world's scripts ("item:2") and those that players can make
-- ("2,20"), where the job of another one may stand first ("of3:2,20"). There is nothing else that a link can do.
local links = {
    item = function(id)
        if t_item[id] or t_equip[id] then Common.ShowItem(id) end
    end,
    quest = function(id) require("Lua/Model/Quests").Follow(id) end,
    person = function(id)
        local said = require("Lua/Model/Chat").Speaker(id)
        if said then Common.Meet(id, said.SenderName, said.Content.SenderLevel) end
    end,
}
local Param = Native.QEND.ChatParamType
local playersLinks = {
    [Param.CHAT_PARAM_ITEM] = function(_, id) links.item(id) end,
    -- Behind the kind stands what its owner sees of it.
    [Param.CHAT_PARAM_EQUIP] = function(link, id)
        local tip = Native.QEND.EquipTipInfo()
        local isWhole = tip:Deserialize(link:match("%d+,%d+,(.+)$") or "")
        if not isWhole or not t_equip[tip.itemInfo.ID] then return links.item(id) end
        Common.ShowItem {tip, job = tonumber(link:match("^of(%d+):"))}
    end,
    [Param.CHAT_PARAM_MAP_POS] = function(_, map, _, x, z)
        if not t_map[map] or not x or not z then return end
        require("Lua/Model/QuestRun").Walk({x = x, z = z}, map)
        local panels = Native.QEND.MainPanelMgr.Instance
        if panels:IsShow("UIChat") then panels:HideDialog("UIChat") end  -- he sees where he goes
    end,
}

function Common.FollowLink(link)
    local kind, id = link:match("^(%a+):(%d+)$")
    if links[kind] then return links[kind](tonumber(id)) end
    local numbers = {}
    for part in link:gsub("^of%d+:", ""):gmatch("[^,]+") do table.insert(numbers, math.tointeger(tonumber(part) or 0) or 0) end
    if playersLinks[numbers[1]] then playersLinks[numbers[1]](link, table.unpack(numbers, 2)) end
end

-- Asks, and leads from the world back to the login.
function Common.AskToLeave()
    -- The channel answers with the event that leads there.
    Common.Ask("UI.Main.Leave", function() Native.QEND.SDKMgr.Instance:Logout() end)
end

-- The player is dead. Others have beaten him, or he gets up by himself.
local function Revive() Native.QEND.NetLogicGame.Instance:SendReqRevive(1, 0) end

-- Others may help him up, or the next map may find him alive; a dungeon that is over has a question of its own. The game
-- asks again while he lies there.
local function LiesThere()
    local player, run = Native.QEND.CoreEntry.gActorMgr.MainPlayer, require("Lua/Model/Dungeons").run
    return player and player:IsDeath() and not (run and run.stars)
end
local function AskToRevive(text)
    if LiesThere() then Common.ShowTipSinginDlg(Native.QEND.MyLoc.Get("UI.Main.Fallen"), text, Revive, LiesThere) end
end

-- Somebody, unless he has gone; a pet counts as its master.
local function MasterOf(actor)
    if IsAlive(actor) and actor.mActorType == Native.QEND.ActorType.AT_PET then actor = actor.m_MasterActor end
    return IsAlive(actor) and actor.mBaseAttr and actor or nil
end
-- Who hit him last.
local function LastAttacker(actor) return MasterOf(actor and actor.hitActorObject) end
local function IsPlayer(actor) return actor ~= nil and actor.mActorType == Native.QEND.ActorType.AT_REMOTE_PLAYER end

-- Another player, or the row of a monster.
local function Killer()
    local other = LastAttacker(Native.QEND.CoreEntry.gActorMgr.MainPlayer)
    if not IsPlayer(other) then return other and t_monster[other.ConfigID] end
    return {id = other.ServerID, name = other.mBaseAttr.Name, level = other.mBaseAttr.Level}
end

-- A fall decides a fight between players: neither goes on by himself.
require "Lua/Hear"(Native.QEND.GameEvent.GE_PLAYER_DEATH, function(_, parameter)
    local core = Native.QEND.CoreEntry
    local player, fallen = core.gActorMgr.MainPlayer, parameter.goParameter:GetComponent(Native.QEND.ActorObj)
    local winner = LastAttacker(fallen)
    if fallen == player and IsPlayer(winner) or winner == player and IsPlayer(fallen) then
        core.gAutoAIMgr.AutoFight = false
    end
end)

-- Nor does anybody strike back at a player by himself: two who read would do so until one of them falls.
require "Lua/Hear"(Native.QEND.GameEvent.GE_SELECT_TARGET, function(_, parameter)
    local fighter = Native.QEND.CoreEntry.gAutoAIMgr
    if fighter.StrikesBack and IsPlayer(MasterOf(parameter.objParameter)) then fighter.AutoFight = false end
end)

-- In his bag: that would help most.
local function HasBetter() return require("Lua/UI/Equipment").HasBetter() end

-- Who hears nothing asks to get up once more: that is still the same fall. Whoever was asked first, on the way of a quest,
-- gets up by himself then.
local Hear, GameEvent = require "Lua/Hear", Native.QEND.GameEvent
local asked = {}
local function IsNewFall(byItself)
    local before = asked[byItself]
    asked[byItself] = true
    return not before
end
Hear(GameEvent.GE_SC_REVIVE, function(revival)
    if revival.RoleID == Native.QEND.PlayerData.Instance.RoleID and revival.Result == 0 then asked = {} end
end)
Hear(GameEvent.GE_BEGIN_LOADSCENE, function() asked = {} end)

local fellAt  -- while he fought by himself

-- Nobody asks him, so he is told what has happened. Whoever falls twice at the same place would do so again and again: then
-- he lies there until he gets up himself, and this fight is left to his hands.
function CommonRevive()
    -- Who only defended himself while he was reading would miss it.
    if Native.QEND.CoreEntry.gAutoAIMgr.StrikesBack and Common.IsReading() then return CommonReviveSimple() end
    if not IsNewFall(true) then return Revive() end
    local QEND, killer, before = Native.QEND, Killer(), fellAt
    local at = QEND.CoreEntry.gActorMgr.MainPlayer.transform.position
    fellAt = {map = QEND.MapMgr.Instance.EnterMapId, x = at.x, z = at.z}
    if before and before.map == fellAt.map and math.max(math.abs(before.x - at.x), math.abs(before.z - at.z)) < 15 then
        require("Lua/Model/QuestRun").End()
        QEND.CoreEntry.gAutoAIMgr.AutoFight = false
        local text = HasBetter() and "UI.Main.TooStrongWear" or "UI.Main.TooStrong"
        return AskToRevive(killer and QEND.MyLoc.Format(text, killer.name) or QEND.MyLoc.Get("UI.Main.FallenAsk"))
    end
    if killer then
        Common.ShowTips(QEND.MyLoc.Format(HasBetter() and "UI.Main.FallenWear" or "UI.Main.UpAgain", killer.name, killer.level))
    end
    Revive()
end

local winner, again  -- who has beaten him last, and whether he had before

-- He is told how to fight; if that was no help, what makes him stronger.
function CommonReviveSimple()
    local MyLoc, killer = Native.QEND.MyLoc, Killer()
    if not killer then return AskToRevive(MyLoc.Get("UI.Main.FallenAsk")) end
    if IsNewFall(false) then winner, again = killer.id, winner == killer.id end
    local text = HasBetter() and "UI.Main.FallenWear" or again and "UI.Main.FallenAgain" or "UI.Main.FallenToMonster"
    AskToRevive(MyLoc.Format(text, killer.name, killer.level))
end

function CommonPKReviveSimple(killer)
    AskToRevive(Native.QEND.MyLoc.Format("UI.Main.FallenTo", killer))
end

-- What makes him slow in a fight has a word of its own: his speed doesn't show beside what he gains for good.
local popups, lasting = Native.QEND.FlyAttrManager, {}
for _, attribute in ipairs(popups.ShowAttr) do
    if attribute ~= Native.QEND.BasicAttrEnum.Speed then table.insert(lasting, attribute) end
end
popups.ShowAttr = lasting
