-- Writes into the chat what has happened to the player.
local Chat = require "Lua/Model/Chat"
local OnEvent = require "Lua/OnEvent"
local Items = require "Lua/UI/Items"
local Now = require "Lua/Clock"
local QEND = Native.QEND
local GameEvent, MyLoc, Channel = QEND.GameEvent, QEND.MyLoc, QEND.ChatChannel

local moneyKind = 3  -- the column "main" of money

-- Why a skill was not cast, by the server's code. For a skill that still cools down there is no text, as its button
-- shows it.
local noTarget = 4
local castRefusals = {[3] = "UI.News.Cast3", [noTarget] = "UI.News.Cast4", [5] = "UI.News.Cast5"}

local function OnItemGained(_, parameter)
    local id, count = parameter.intParameter1, parameter.intParameter2
    if Items.Row(id).main ~= moneyKind then Chat.Add(MyLoc.Format("UI.News.Won", Items.Link(id), count)) end
end

local gatherRefusals = {[1] = "UI.News.Gone", [5] = "UI.People.NoRoom"}  -- texts for the server's codes when gathering fails

local function OnGathered(answer)
    if gatherRefusals[answer.result] then return Common.ShowTips(MyLoc.Get(gatherRefusals[answer.result])) end
    local point = answer.result == 0 and QEND.CoreEntry.gEntityMgr:GetCollectionByServerID(answer.cID)
    local item = point and t_collection[point.ConfigID].item
    if item then Chat.Add(MyLoc.Format("UI.News.Won", Items.Link(item), 1)) end
end

local function OnReward(reward)
    local sumText = Items.RewardText {gold = reward.money, experience = reward.exp}
    if sumText ~= "" then Chat.Add(MyLoc.Format("UI.Reward.All", sumText)) end
    for _, item in ipairs(reward.itemList) do
        Chat.Add(MyLoc.Format("UI.News.Won", Items.Link(item.itemId), item.count))
    end
end

-- At this level the player becomes able to transform himself. Only this line says so: the new button often appears
-- during a scripted scene.
local function OnLevel(_, parameter)
    local level, transformationLevel = QEND.PlayerData.Instance.BaseAttr.Level, ConfigData.CommonConfig.LevelFuncOpen[120].open_level
    Chat.Add(MyLoc.Format(t_lvup[level + 1] and "UI.News.Level" or "UI.News.Highest", level))
    if parameter.intParameter < transformationLevel and level >= transformationLevel then Chat.Add(MyLoc.Get("UI.Skill.Transforms")) end
end

local foughtUntil = 0  -- seconds: the answer to the last attack of an automatic fight may come after its end
local function OnAutoFight() foughtUntil = Now() + 2 end

local function OnCastRefused(answer)
    local textKey = castRefusals[answer.ResultCode]
    local isAutomatic = QEND.CoreEntry.gAutoAIMgr.AutoFight or Now() < foughtUntil or QEND.ArenaMgr.Instance.IsArenaScene
    local isMagicKeySkill = t_skill[answer.SkillID] and t_skill[answer.SkillID].ofKey
    if not textKey or isAutomatic or isMagicKeySkill then return end  -- the player has not cast it himself
    local player = QEND.CoreEntry.gActorMgr.MainPlayer
    local target = IsAlive(player) and player.m_SelectTargetObject or nil
    -- An earlier attack has killed the target.
    if answer.ResultCode == noTarget and IsAlive(target) and target:IsDeath() then return end
    -- A player who keeps attacking gets the message only once.
    local latest = QEND.ChatData.Instance:GetMessages(Channel.CHAT_CHANNEL_ALL)[1]
    if not latest or latest.Text ~= MyLoc.Get(textKey) then Chat.Add(MyLoc.Get(textKey)) end
end

OnEvent(GameEvent.GE_Drop_Item, OnItemGained)
OnEvent(GameEvent.GE_SC_STRUCT_DEFResult, OnGathered)
OnEvent(GameEvent.GE_CC_QuestRewardResult, OnReward)
OnEvent(GameEvent.GE_PLAYER_LV, OnLevel)
OnEvent(GameEvent.GE_SC_CASTSKILL, OnCastRefused)
OnEvent(GameEvent.GE_AUTO_FIGHT, OnAutoFight)

return {}
