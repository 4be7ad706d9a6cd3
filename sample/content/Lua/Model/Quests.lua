-- The player's quests, as the server tells them. Each change is told by GE_CC_TaskUpdate.
local QEND = Native.QEND
local NetMsgDef, GameEvent, MyLoc = QEND.NetMsgDef, QEND.GameEvent, QEND.MyLoc

local done = 2                                     -- a state
local all, changed, finished, gone = 1, 2, 6, 7    -- what is told

local Quests = {
    list = {},  -- their states and counts by their ids
    added = 3,  -- is told, too
}

local function Tell(change, id)
    -- Over whom a done quest leads to, the game sets a mark.
    local people = {}
    for quest, one in pairs(Quests.list) do
        local npc = t_quest[quest].finishNpc
        people[npc] = people[npc] or {}
        people[npc][quest] = one.state
    end
    QEND.TaskMgr.Instance.npcList = people
    local parameter = QEND.EventParameter.Get(change)
    parameter.intParameter1 = id or 0
    QEND.CoreEntry.gEventMgr:TriggerEvent(GameEvent.GE_CC_TaskUpdate, parameter)
end

-- A server may have quests of other kinds: nobody shows those here.
local function Take(record)
    local row = t_quest[record.id]
    local monster = row and row.place and row.questGoals:match("^(%d+),%d+$")
    if not t_monster[tonumber(monster)] then return end
    Quests.list[record.id] = {state = record.state, count = record.goalsList[1] and record.goalsList[1].curCount or 0}
end

local handlers = {
    [NetMsgDef.S_QueryQuestResult] = function(message)
        Quests.list = {}
        for _, record in ipairs(message.questList) do Take(record) end
        Tell(all)
    end,
    [NetMsgDef.S_QuestAdd] = function(message)
        Take(message)
        Tell(Quests.added, message.id)
    end,
    [NetMsgDef.S_QuestUpdate] = function(message)
        Take(message)
        Tell(changed, message.id)
    end,
    [NetMsgDef.S_QuestDel] = function(message)
        Quests.list[message.id] = nil
        Tell(gone, message.id)
    end,
    [NetMsgDef.S_FinishQuestResult] = function(message)
        if message.result ~= 0 then return Common.ShowTips(MyLoc.Get("UI.Quest.Refused." .. message.result)) end
        Common.ShowTips(MyLoc.Format("UI.Quest.Finished", Quests.Title(message.id)))
        Tell(finished, message.id)
    end,
}

function Quests.Title(id) return MyLoc.Get("UI.Quest.Title." .. id) end

function Quests.IsDone(id) return Quests.list[id] and Quests.list[id].state == done end

-- They come in the order of their numbers.
function Quests.IsPast(id)
    local now = next(Quests.list)
    return now == nil or id < now
end

-- "2 / 3"
function Quests.Progress(id)
    local goal = tonumber(t_quest[id].questGoals:match(",(%d+)"))
    local quest = Quests.list[id]
    return ("%d / %d"):format(quest and math.min(quest.count, goal) or 0, goal)
end

-- The same with whom it is about.
function Quests.Goal(id)
    return t_monster[tonumber(t_quest[id].questGoals:match("^%d+"))].name .. "  " .. Quests.Progress(id)
end

-- On with it: to where it is done, or for the reward.
function Quests.Follow(id)
    if not Quests.list[id] then return end
    if Quests.IsDone(id) then
        local message = QEND.MsgData_cFinishQuest()
        message.questId = id
        return QEND.CoreEntry.netMgr:send(NetMsgDef.C_FinishQuest, message)
    end
    local place = t_quest[id].place
    QEND.TaskMgr.Instance:MoveToPos({x = place.x, y = 0, z = place.z}, place.map, false)
end

function Quests.RegisterNetMsg()
    for command, handler in pairs(handlers) do QEND.CoreEntry.netMgr:bindMsgHandler(command, handler) end
end

function Quests.InitPlayerData()
    QEND.CoreEntry.netMgr:send(NetMsgDef.C_QueryQuest, QEND.MsgData_cQueryQuest())
end

function Quests.Reset() Quests.list = {} end

return Quests
