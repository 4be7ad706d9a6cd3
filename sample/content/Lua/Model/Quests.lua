-- The player's quests in words, for panels. The game itself stores his quests (TaskMgr), and reports each change by
-- GE_CC_TaskUpdate. QuestRun does a quest for him.
local OnEvent = require "Lua/OnEvent"
local QEND = Native.QEND
local GameEvent, MyLoc, Type = QEND.GameEvent, QEND.MyLoc, QEND.OtherTaskType
local tasks, player = QEND.TaskMgr.Instance, QEND.PlayerData.Instance

local Quests = {offered = 0, running = 1, done = 2}  -- states

-- The kinds of quests, and their tables.
local questTables = {{Type.Quest, t_quest}, {Type.Branch, t_questlevel}, {Type.Daily, t_dailyquest}}

-- Returns the row of a quest and the kind of quest, or nothing if no table has it.
function Quests.Row(id)
    for _, entry in ipairs(questTables) do
        if entry[2][id] then return entry[2][id], entry[1] end
    end
end

function Quests.State(id)
    local quest = tasks:GetCurTaskMsg(id)
    return quest and quest.state
end

-- Returns whether the player has done what the quest asks for, so that he can get its reward.
function Quests.IsGoalReached(id) return Quests.State(id) == Quests.done end

-- Returns whether the player has finished this quest before. The quests of the story come one after the other. Side quests
-- are offered from a level on: one that he could have and hasn't is done. The day's quests come again, so they never
-- count as done before.
function Quests.IsFinished(id)
    local row, kind = Quests.Row(id)
    if kind == Type.Daily or Quests.State(id) then return false end
    local currentId = kind == Type.Quest and tasks:GetCurTypeTaskId(kind) or 0
    if currentId ~= 0 then return id < currentId end
    return player.BaseAttr.Level >= (row.level or 1)
end

-- Returns the ids of all quests that the player has: the story, then what he has taken, then what is offered. Leaves
-- out quests that no table describes, and those whose kind has no row in t_questgoal.
function Quests.All()
    local all, ranks = {}, {}
    for id in pairs(tasks.questList) do
        local row, kind = Quests.Row(id)
        if row and t_questgoal[row.kind] then
            table.insert(all, id)
            ranks[id] = kind == Type.Quest and 0 or (Quests.State(id) == Quests.offered and 20 or 10) - kind
        end
    end
    table.sort(all, function(a, b) return ranks[a] < ranks[b] or ranks[a] == ranks[b] and a < b end)
    return all
end

-- Returns a text that tells from which level on there are more quests, or nil. Returns nil while the player has a quest of
-- the story. Leaves out the later side quests of a person with whom one of his present side quests ends.
function Quests.NextLevelText()
    local nextLevel, busyPeople = nil, {}
    for id in pairs(tasks.questList) do
        local row, kind = Quests.Row(id)
        if kind == Type.Quest then return end
        if kind == Type.Branch then busyPeople[row.finishNpc] = true end
    end
    for _, questTable in ipairs {t_quest, t_questlevel} do
        for _, row in pairs(questTable) do
            local level = row.level or 1
            local isLater = level > player.BaseAttr.Level and (questTable == t_quest or not busyPeople[row.finishNpc])
            if isLater and (not nextLevel or level < nextLevel) then nextLevel = level end
        end
    end
    return nextLevel and MyLoc.Format("UI.Quest.GoesOn", nextLevel)
end

function Quests.Title(id) return MyLoc.Get("UI.Quest.Title." .. id) end

-- Returns the text at the beginning of a quest. `ThanksText` returns the one at its end.
function Quests.OpeningText(id) return (MyLoc.Get("UI.Quest.Text." .. id):gsub("<[^>]*>", "")) end
function Quests.ThanksText(id) return MyLoc.Get("UI.Quest.Thanks." .. id) end

-- Returns the id of whom or what the quest asks for, or nil, and how many.
function Quests.TargetAndCount(row)
    local target, count = row.questGoals:match("^%s*(%d*)%s*,?%s*(%d*)%s*$")
    return tonumber(target), tonumber(count) or 1
end

-- Returns the quest's goal as text, such as "Slime  2 / 4". A talk that ends anywhere has only its reward to fetch.
function Quests.GoalText(id)
    local row, quest = Quests.Row(id), tasks:GetCurTaskMsg(id)
    local target, count = Quests.TargetAndCount(row)
    local about = t_questgoal[row.kind].about(row, target)
    if not about then return MyLoc.Get("UI.Quest.Collect") end
    local goal = quest and quest.goalsList[1]
    if count == 1 then return MyLoc.Format("UI.Quest.Kind." .. row.kind, about.name) end
    return ("%s  %d / %d"):format(about.name, goal and math.min(goal.curCount, count) or 0, count)
end

-- Returns the next step for a quest, as the text of a button.
function Quests.NextStepText(id)
    local row = Quests.Row(id)
    if Quests.State(id) == Quests.offered then return MyLoc.Get("UI.Quest.Take") end
    if not Quests.IsGoalReached(id) then return Quests.GoalText(id) end
    if row.finishNpc == 0 then return MyLoc.Get("UI.Quest.Collect") end
    return MyLoc.Format("UI.Quest.Kind.1", t_npc[row.finishNpc].name)
end

-- Returns the entries of the quest list that are no quests: the wanted man that the player looks for, and the next of
-- the day's work. Each has its text, the link that a touch opens, and whether its reward waits.
function Quests.OtherEntries()
    local entries = {}
    local wanted = tasks.otherQuestList[Type.TongJi]
    if wanted and wanted.state > 0 and t_fengyao[wanted.id] then
        local row, isFound = t_fengyao[wanted.id], wanted.state == Quests.done
        local count = isFound and row.count or QEND.TongJiMgr.Instance.info.nParam
        local text = ("%s: %s  %d / %d"):format(MyLoc.Get("UI.Wanted.Title"), t_monster[row.monster_id].name, count, row.count)
        table.insert(entries, {text, "panel:TongJiPanel", isFound})
    end
    local nextWork, wantedMenWork = nil, 14
    for _, entry in pairs(tasks.dailyActivyList) do
        local isShown = entry.info.count > 0 and t_dailyActivy[entry.id] and (#entries == 0 or entry.id ~= wantedMenWork)
        if isShown and (not nextWork or entry.index < nextWork.index) then nextWork = entry end
    end
    if nextWork then
        local text = ("%s: %s  x%d"):format(MyLoc.Get("UI.Day.Title"), MyLoc.Get("UI.Day.Work." .. nextWork.id), nextWork.info.count)
        table.insert(entries, {text, "panel:" .. t_dailyActivy[nextWork.id].openPanel, false})
    end
    return entries
end

-- Returns where a person stands, by the signs of the maps, or nil.
function Quests.PlaceOf(npc)
    for map, signs in pairs(t_mapsign) do
        for _, sign in ipairs(signs) do
            if sign.npc == npc then return {map = map, x = sign.x, z = sign.z} end
        end
    end
end

-- Returns the words of a person who has no quest for the player.
function Quests.SmallTalkText(npc)
    local lastQuest = t_npc[npc].lastQuest
    return MyLoc.Get("UI.Talk." .. npc .. (lastQuest and Quests.IsFinished(lastQuest) and ".Home" or ""))
end

-- Returns the ids of the quests that can begin or end with this person now.
function Quests.FindByPerson(npc)
    local questIds = {}
    for _, id in ipairs(Quests.All()) do
        if Quests.Row(id).finishNpc == npc and Quests.State(id) ~= Quests.running then table.insert(questIds, id) end
    end
    return questIds
end

function Quests.RequestReward(id)
    local _, kind = Quests.Row(id)
    tasks:Send_CS_FinishQuest(id, 0, kind)
end

-- Lets the player do the quest by himself.
function Quests.DoAutomatically(id)
    if tasks:GetCurTaskMsg(id) then require("Lua/Model/QuestRun").Begin(id) end
end

-- The words of people about quests that the player has taken or ended, as long as he hasn't read them. UIMain shows one
-- after the other (UI/Speech.lua).
Quests.unreadWords = {}
local function AddUnreadWords(id, GetWords)
    local row, isOpening = Quests.Row(id), GetWords == Quests.OpeningText
    local npc = row and t_npc[row.finishNpc]
    -- The talk in which the player takes a quest has already shown the opening text.
    if not row or not npc and not isOpening or isOpening and QEND.MainPanelMgr.Instance:IsShow("NPCCommonTkPanel") then return end
    table.insert(Quests.unreadWords, {
        name = npc and npc.name or Quests.Title(id), face = npc and npc.look or "Book", GetWords = function() return GetWords(id) end,
        openingOf = isOpening and id or nil, thanksOf = not isOpening and row.finishNpc or nil,
    })
end

-- Returns the thanks that this person still has to say, or nil, and removes them: the talk with him shows them now.
function Quests.PopThanks(npc)
    for index, words in ipairs(Quests.unreadWords) do
        if words.thanksOf == npc then return table.remove(Quests.unreadWords, index).GetWords() end
    end
end

local wasOffered = {}  -- whether a quest was offered at the last change, by ids
OnEvent(GameEvent.GE_CC_TaskUpdate, function(_, parameter)
    -- The opening text of a quest that is over isn't shown any more.
    for index = #Quests.unreadWords, 1, -1 do
        local openedQuest = Quests.unreadWords[index].openingOf
        if openedQuest and not Quests.State(openedQuest) then table.remove(Quests.unreadWords, index) end
    end
    for id, quest in pairs(tasks.questList) do
        if wasOffered[id] and quest.state ~= Quests.offered then AddUnreadWords(id, Quests.OpeningText) end
        wasOffered[id] = quest.state == Quests.offered
    end
    if parameter.intParameter == QEND.TaskMgr.TaskEnum.finish then AddUnreadWords(parameter.intParameter1, Quests.ThanksText) end
end)

-- The opening scene is for new players. Only the computer on which a role has played knows which scripted scenes it has
-- seen.
OnEvent(GameEvent.GE_PLAYER_INFO, function()
    if player.BaseAttr.Level > 1 then QEND.RoleUtility.SetBool("CUT_SCENE_1", true) end
end)

-- The next role may have taken its quests long ago: their opening texts aren't shown again.
function Quests.Reset() wasOffered, Quests.unreadWords = {}, {} end

OnEvent(GameEvent.GE_SC_FinishQuestResult, function(answer)
    if answer.result ~= 0 then return Common.ShowTips(MyLoc.Get("UI.Quest.Refused." .. answer.result)) end
    if Quests.Row(answer.id) then Common.ShowTips(MyLoc.Format("UI.Quest.Finished", Quests.Title(answer.id))) end
end)

return Quests
