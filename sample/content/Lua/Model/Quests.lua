-- The player's quests in words, for panels. The game itself stores his quests (TaskMgr), and reports each change by
-- GE_CC_TaskUpdate. QuestRun does a quest for him.
local OnEvent = require "Lua/OnEvent"
local QEND = Native.QEND
local GameEvent, MyLoc, Type = QEND.GameEvent, QEND.MyLoc, QEND.OtherTaskType
local tasks, player = QEND.TaskMgr.Instance, QEND.PlayerData.Instance

local Quests = {offered = 0, running = 1, done = 2}  -- states

-- The kinds of quests, and their tables.
local books = {{Type.Quest, t_quest}, {Type.Branch, t_questlevel}, {Type.Daily, t_dailyquest}}

-- Returns the row of a quest and the kind of quest, or nothing if no table has it.
function Quests.Row(id)
    for _, book in ipairs(books) do
        if book[2][id] then return book[2][id], book[1] end
    end
end

function Quests.State(id)
    local quest = tasks:GetCurTaskMsg(id)
    return quest and quest.state
end

function Quests.IsDone(id) return Quests.State(id) == Quests.done end

-- Returns whether the player has done this quest before. The quests of the story come one after the other. Side quests
-- are offered from a level on: one that he could have and hasn't is done. The day's quests come again, so they never
-- count as done before.
function Quests.IsPast(id)
    local row, kind = Quests.Row(id)
    if kind == Type.Daily or Quests.State(id) then return false end
    local now = kind == Type.Quest and tasks:GetCurTypeTaskId(kind) or 0
    if now ~= 0 then return id < now end
    return player.BaseAttr.Level >= (row.level or 1)
end

-- Returns the ids of all quests that the player has: the story, then what he has taken, then what is offered. Leaves
-- out quests that no table describes, and those whose kind has no row in t_questgoal.
function Quests.All()
    local all, places = {}, {}
    for id in pairs(tasks.questList) do
        local row, kind = Quests.Row(id)
        if row and t_questgoal[row.kind] then
            table.insert(all, id)
            places[id] = kind == Type.Quest and 0 or (Quests.State(id) == Quests.offered and 20 or 10) - kind
        end
    end
    table.sort(all, function(a, b) return places[a] < places[b] or places[a] == places[b] and a < b end)
    return all
end

-- If the player has done all quests of his level, returns a text that tells from which level on there are more, else
-- nil.
function Quests.NextLevelText()
    local next
    for _, book in ipairs {t_quest, t_questlevel} do
        for id, row in pairs(book) do
            local level = row.level or 1
            if Quests.State(id) then return end
            if level > player.BaseAttr.Level and (not next or level < next) then next = level end
        end
    end
    return next and MyLoc.Format("UI.Quest.GoesOn", next)
end

function Quests.Title(id) return MyLoc.Get("UI.Quest.Title." .. id) end

-- Returns the text at the beginning of a quest. `ThanksText` returns the one at its end.
function Quests.RequestText(id) return (MyLoc.Get("UI.Quest.Text." .. id):gsub("<[^>]*>", "")) end
function Quests.ThanksText(id) return MyLoc.Get("UI.Quest.Thanks." .. id) end

-- Returns the id of whom or what the quest asks for, or nil, and how many.
function Quests.TargetAndCount(row)
    local what, count = row.questGoals:match("^%s*(%d*)%s*,?%s*(%d*)%s*$")
    return tonumber(what), tonumber(count) or 1
end

-- Returns the quest's goal as text, such as "Slime  2 / 4".
function Quests.GoalText(id)
    local row, quest = Quests.Row(id), tasks:GetCurTaskMsg(id)
    local what, count = Quests.TargetAndCount(row)
    local name = t_questgoal[row.kind].about(row, what).name
    local goal = quest and quest.goalsList[1]
    if count == 1 then return MyLoc.Format("UI.Quest.Kind." .. row.kind, name) end
    return ("%s  %d / %d"):format(name, goal and math.min(goal.curCount, count) or 0, count)
end

-- Returns the next step for a quest, as the text of a button.
function Quests.NextStepText(id)
    local row = Quests.Row(id)
    if Quests.State(id) == Quests.offered then return MyLoc.Get("UI.Quest.Take") end
    if not Quests.IsDone(id) then return Quests.GoalText(id) end
    if row.finishNpc == 0 then return MyLoc.Get("UI.Quest.Collect") end
    return MyLoc.Format("UI.Quest.Kind.1", t_npc[row.finishNpc].name)
end

-- Returns the entries of the quest list that are no quests: the wanted man that the player looks for, and the next of
-- the day's work. Each has its text, the link that a touch opens, and whether its reward waits.
function Quests.OtherEntries()
    local others = {}
    local wanted = tasks.otherQuestList[Type.TongJi]
    if wanted and wanted.state > 0 and t_fengyao[wanted.id] then
        local row, isFound = t_fengyao[wanted.id], wanted.state == Quests.done
        local count = isFound and row.count or QEND.TongJiMgr.Instance.info.nParam
        local text = ("%s: %s  %d / %d"):format(MyLoc.Get("UI.Wanted.Title"), t_monster[row.monster_id].name, count, row.count)
        table.insert(others, {text, "panel:TongJiPanel", isFound})
    end
    local next, ofWantedMen = nil, 14
    for _, entry in pairs(tasks.dailyActivyList) do
        local shows = entry.info.count > 0 and t_dailyActivy[entry.id] and (#others == 0 or entry.id ~= ofWantedMen)
        if shows and (not next or entry.index < next.index) then next = entry end
    end
    if next then
        local text = ("%s: %s  x%d"):format(MyLoc.Get("UI.Day.Title"), MyLoc.Get("UI.Day.Work." .. next.id), next.info.count)
        table.insert(others, {text, "panel:" .. t_dailyActivy[next.id].openPanel, false})
    end
    return others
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
    local last = t_npc[npc].lastQuest
    return MyLoc.Get("UI.Talk." .. npc .. (last and Quests.IsPast(last) and ".Home" or ""))
end

-- Returns the ids of the quests that can begin or end with this person now.
function Quests.FindByPerson(npc)
    local found = {}
    for _, id in ipairs(Quests.All()) do
        if Quests.Row(id).finishNpc == npc and Quests.State(id) ~= Quests.running then table.insert(found, id) end
    end
    return found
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
local function AddUnreadWords(id, Words)
    local row, asks = Quests.Row(id), Words == Quests.RequestText
    local npc = row and t_npc[row.finishNpc]
    -- The talk in which the player takes a quest has already shown the request.
    if not row or not npc and not asks or asks and QEND.MainPanelMgr.Instance:IsShow("NPCCommonTkPanel") then return end
    table.insert(Quests.unreadWords, {
        name = npc and npc.name or Quests.Title(id), face = npc and npc.look or "Book", Words = function() return Words(id) end,
        request = asks and id or nil, thanksOf = not asks and row.finishNpc or nil,
    })
end

-- Returns the thanks that this person still has to say, or nil. The talk with him shows them, so they don't come again.
function Quests.TakeThanks(npc)
    for place, said in ipairs(Quests.unreadWords) do
        if said.thanksOf == npc then return table.remove(Quests.unreadWords, place).Words() end
    end
end

local isOffered = {}  -- whether a quest was offered at the last change, by ids
OnEvent(GameEvent.GE_CC_TaskUpdate, function(_, parameter)
    -- The request of a quest that is over isn't shown any more.
    for place = #Quests.unreadWords, 1, -1 do
        local request = Quests.unreadWords[place].request
        if request and not Quests.State(request) then table.remove(Quests.unreadWords, place) end
    end
    for id, quest in pairs(tasks.questList) do
        if isOffered[id] and quest.state ~= Quests.offered then AddUnreadWords(id, Quests.RequestText) end
        isOffered[id] = quest.state == Quests.offered
    end
    if parameter.intParameter == QEND.TaskMgr.TaskEnum.finish then AddUnreadWords(parameter.intParameter1, Quests.ThanksText) end
end)

-- The opening scene is for new players. Only the computer on which a role has played knows which scripted scenes it has
-- seen.
OnEvent(GameEvent.GE_PLAYER_INFO, function()
    if player.BaseAttr.Level > 1 then QEND.RoleUtility.SetBool("CUT_SCENE_1", true) end
end)

-- The next role may have taken its quests long ago: their requests aren't shown again.
function Quests.Reset() isOffered, Quests.unreadWords = {}, {} end

OnEvent(GameEvent.GE_SC_FinishQuestResult, function(answer)
    if answer.result ~= 0 then return Common.ShowTips(MyLoc.Get("UI.Quest.Refused." .. answer.result)) end
    if Quests.Row(answer.id) then Common.ShowTips(MyLoc.Format("UI.Quest.Finished", Quests.Title(answer.id))) end
end)

return Quests
