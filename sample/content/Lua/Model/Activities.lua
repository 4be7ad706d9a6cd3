-- Activities, which open at their hours: which are open now, as the server has told the game's manager, and the news of them.
local OnEvent = require "Lua/OnEvent"
local Items = require "Lua/UI/Items"
local Travel = require "Lua/Travel"
local QEND = Native.QEND
local GameEvent, MyLoc = QEND.GameEvent, QEND.MyLoc
local activities = QEND.ActivityMgr.Instance
local commonBag = 0  -- the number of the common bag

local Activities = {}

function Activities.Name(id)
    for _, map in pairs(t_map) do
        if map.activity == id then return map.name end
    end
end

-- Returns the ids of the activities that the server has sent and that have a map here, in their order.
function Activities.All()
    local all = {}
    for id in pairs(activities.list) do
        if Activities.Name(id) then table.insert(all, id) end
    end
    table.sort(all)
    return all
end

function Activities.IsOpen(id)
    local activity = activities:GetCurActivyMsg(id)
    return activity ~= nil and activity.state == 1
end

-- Returns the seconds until it opens; 0 when the server hasn't sent that.
function Activities.SecondsUntilOpen(id)
    local activity = activities:GetCurActivyMsg(id)
    return activity and math.max(0, activity.time - QEND.UiUtil.GetNowTimeStamp()) or 0
end

-- Returns the activity that the player is in; 0 for none. His map tells it, as an answer of the server may have been
-- lost.
function Activities.CurrentId()
    local map = t_map[QEND.MapMgr.Instance.EnterMapId]
    return map and map.activity or 0
end

function Activities.Enter(id)
    if not Travel.CheckMayLeave() then return end
    require("Lua/Model/QuestRun").End()
    Travel.ExpectAnswer()
    activities:Send_CS_ActivityEnter(id, 0)
end

Activities.ownDamage = 0  -- the player's damage to the boss of the present activity; ActivityBar.lua keeps it up to date

-- Returns whether the player has hurt the boss, which recovers when nobody fights it any more: then his damage is lost.
function Activities.MayLoseDamage() return Activities.ownDamage > 0 and Activities.IsOpen(Activities.CurrentId()) end

-- Asks first when the player may lose his damage.
function Activities.Leave()
    local function Leave()
        Travel.ExpectAnswer()
        activities:Send_CS_ActivityQuit(Activities.CurrentId())
    end
    if not Activities.MayLoseDamage() then return Leave() end
    Common.AskBeforeLeaving("UI.Activity.Leave", Leave)
end

-- Returns how often he may still dig for the treasures of an activity.
function Activities.DigsLeft(id)
    local boss = activities:GetCurWabaoMsg(id)
    return boss and boss.num or 0
end
-- Returns the id of an activity whose treasures he may dig for; nil when there is none.
function Activities.FindWithTreasures()
    for _, id in ipairs(Activities.All()) do
        if Activities.DigsLeft(id) > 0 then return id end
    end
end

-- Digs for a treasure. The answer doesn't say what he has found: it is what he has more of then.
local showFoundTreasure
function Activities.Dig(id)
    local player, countsBefore, row = QEND.PlayerData.Instance, {}, t_activity[id]
    local function CountOwned(treasure)
        local item = Items.RewardForLevel(treasure).item
        return item and player.BagData:GetItemNumber(commonBag, item) or player.UnbindGold
    end
    for _, treasure in ipairs(row and row.treasures or {}) do countsBefore[treasure] = CountOwned(treasure) end
    showFoundTreasure = function()
        for treasure, countBefore in pairs(countsBefore) do
            if CountOwned(treasure) > countBefore then return Items.ShowReward(treasure) end
        end
    end
    activities:Send_CS_GetWaBaoReward(id, Activities.DigsLeft(id))
end

-- --- News

local lastStates = {}  -- "open", "soon" or "shut", by activities

local function OnActivitiesChanged()
    for _, id in ipairs(Activities.All()) do
        local activity = activities:GetCurActivyMsg(id)
        local state = activity.state == 1 and "open" or activity.forecast == 1 and "soon" or "shut"
        if lastStates[id] and lastStates[id] ~= state and state ~= "shut" and t_worldboss[id] then
            Common.ShowTips(MyLoc.Format(state == "open" and "UI.Activity.Comes" or "UI.Activity.Soon", t_monster[t_worldboss[id].monster].name))
        end
        lastStates[id] = state
    end
end
OnEvent(GameEvent.GE_CC_ActivityUpdate, OnActivitiesChanged)

OnEvent(GameEvent.GE_SC_ActivityEnter, function(answer)
    if answer.result ~= 0 then Common.ShowTips(MyLoc.Get("UI.Activity.Refused")) end
end)

-- When a boss has fallen that he has hurt, asks the player whether he digs for its treasures now or later.
local digsByBoss = {}    -- how often he may dig, by bosses
local isDigging = false  -- whether he has been asked and goes on digging
local function AskToDig(id, digs)
    isDigging = true
    Common.ShowTipDlg(MyLoc.Get("UI.Main.Activities"), MyLoc.Format("UI.Activity.Fallen", t_monster[t_worldboss[id].monster].name, digs),
        function() Activities.Dig(id) end, function() isDigging = false end, MyLoc.Get("UI.Activity.DigNow"), MyLoc.Get("UI.Activity.DigLater"))
end
OnEvent(GameEvent.GE_SC_WaBaoList, function(answer)
    for _, boss in ipairs(answer.list) do
        local row = t_worldboss[boss.bossId]
        if row and digsByBoss[boss.bossId] and boss.num > digsByBoss[boss.bossId] then
            Items.ShowRewardOf(t_activity[boss.bossId])
            AskToDig(boss.bossId, boss.num)
        end
        digsByBoss[boss.bossId] = boss.num
    end
end)
OnEvent(GameEvent.GE_SC_GetWaBaoReward, function(answer)
    digsByBoss[answer.bossId] = answer.num
    if answer.result ~= 0 then Common.ShowTips(MyLoc.Get("UI.Activity.NoTreasure")) end
    if showFoundTreasure then showFoundTreasure() end
    showFoundTreasure = nil
    isDigging = isDigging and answer.result == 0 and answer.num > 0 and t_worldboss[answer.bossId]
    if isDigging then AskToDig(answer.bossId, answer.num) end
end)

function Activities.Reset() lastStates, digsByBoss, isDigging = {}, {}, false end

return Activities
