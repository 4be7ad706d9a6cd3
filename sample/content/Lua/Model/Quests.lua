-- The player's quests in words, for panels. What he has is in the game's own store (TaskMgr), which tells of each change by
-- GE_CC_TaskUpdate. How he does one by himself stands in QuestRun.
local Hear = require "Lua/Hear"
local QEND = Native.QEND
local GameEvent, MyLoc, Type = QEND.GameEvent, QEND.MyLoc, QEND.OtherTaskType
local tasks, player = QEND.TaskMgr.Instance, QEND.PlayerData.Instance

local Quests = {offered = 0, runs = 1, done = 2}  -- states

-- In the order in which they show.
local books = {{Type.Quest, t_quest}, {Type.Branch, t_questlevel}, {Type.Daily, t_dailyquest}}

-- Its row, and which kind of quest it is.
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

-- Whether he has done it long ago. The quests of the story come one after the other. Those beside it are offered from a level
-- on: one that he could have and hasn't is done. The day's quests come again, so they never are.
function Quests.IsPast(id)
    local row, kind = Quests.Row(id)
    if kind == Type.Daily or Quests.State(id) then return false end
    local now = kind == Type.Quest and tasks:GetCurTypeTaskId(kind) or 0
    if now ~= 0 then return id < now end
    return player.BaseAttr.Level >= (row.level or 1)
end

-- The ids of all that he has: the story, then what he has taken, then what is offered. A server may have others, and a table
-- some whose kind has no row: nobody shows those here.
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

-- For whoever has done all quests of his level: a text that tells from which level on there are more.
function Quests.GoesOn()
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

-- What is said of it when it begins, and by whom it ends with when it is done.
function Quests.Request(id) return (MyLoc.Get("UI.Quest.Text." .. id):gsub("<[^>]*>", "")) end
function Quests.Thanks(id) return MyLoc.Get("UI.Quest.Thanks." .. id) end

-- Whom or what it asks for, and how many.
function Quests.Numbers(row)
    local what, count = row.questGoals:match("^%s*(%d*)%s*,?%s*(%d*)%s*$")
    return tonumber(what), tonumber(count) or 1
end

-- "Slime  2 / 4"
function Quests.Goal(id)
    local row, quest = Quests.Row(id), tasks:GetCurTaskMsg(id)
    local what, count = Quests.Numbers(row)
    local name = t_questgoal[row.kind].about(row, what).name
    local goal = quest and quest.goalsList[1]
    if count == 1 then return MyLoc.Format("UI.Quest.Kind." .. row.kind, name) end
    return ("%s  %d / %d"):format(name, goal and math.min(goal.curCount, count) or 0, count)
end

-- What he would do next for it, as a button says it.
function Quests.Next(id)
    local row = Quests.Row(id)
    if Quests.State(id) == Quests.offered then return MyLoc.Get("UI.Quest.Take") end
    if not Quests.IsDone(id) then return Quests.Goal(id) end
    if row.finishNpc == 0 then return MyLoc.Get("UI.Quest.Collect") end
    return MyLoc.Format("UI.Quest.Kind.1", t_npc[row.finishNpc].name)
end

-- What stands among the quests without being one: the wanted man that he is after, and the next of the day's work. Each has
-- its text, where a touch on it leads, and whether its reward waits.
function Quests.Others()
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

-- Where somebody stands, by the signs of the maps.
function Quests.PlaceOf(npc)
    for map, signs in pairs(t_mapsign) do
        for _, sign in ipairs(signs) do
            if sign.npc == npc then return {map = map, x = sign.x, z = sign.z} end
        end
    end
end

-- What somebody says who has nothing to ask for.
function Quests.Talk(npc)
    local last = t_npc[npc].lastQuest
    return MyLoc.Get("UI.Talk." .. npc .. (last and Quests.IsPast(last) and ".Home" or ""))
end

-- Those that begin or end with somebody.
function Quests.With(npc)
    local found = {}
    for _, id in ipairs(Quests.All()) do
        if Quests.Row(id).finishNpc == npc and Quests.State(id) ~= Quests.runs then table.insert(found, id) end
    end
    return found
end

function Quests.Collect(id)
    local _, kind = Quests.Row(id)
    tasks:Send_CS_FinishQuest(id, 0, kind)
end

-- He goes on with it by himself.
function Quests.Follow(id)
    if tasks:GetCurTaskMsg(id) then require("Lua/Model/QuestRun").Begin(id) end
end

-- The words of people about quests that the player has taken or ended, as long as he hasn't read them. The world's panel shows
-- one after the other (UI/Speech.lua).
Quests.said = {}
local function Speak(id, Words)
    local row, asks = Quests.Row(id), Words == Quests.Request
    local npc = row and t_npc[row.finishNpc]
    -- The talk in which he takes a quest has shown the request already.
    if not row or not npc and not asks or asks and QEND.MainPanelMgr.Instance:IsShow("NPCCommonTkPanel") then return end
    table.insert(Quests.said, {
        name = npc and npc.name or Quests.Title(id), face = npc and npc.look or "Book", Words = function() return Words(id) end,
        request = asks and id or nil, thanksOf = not asks and row.finishNpc or nil,
    })
end

-- Returns the thanks that this person still has to say, or nil. The talk with him shows them, so they don't come again.
function Quests.TakeThanks(npc)
    for place, said in ipairs(Quests.said) do
        if said.thanksOf == npc then return table.remove(Quests.said, place).Words() end
    end
end

local isOffered = {}  -- by ids
Hear(GameEvent.GE_CC_TaskUpdate, function(_, parameter)
    -- Nobody asks any more for something that is done.
    for place = #Quests.said, 1, -1 do
        local request = Quests.said[place].request
        if request and not Quests.State(request) then table.remove(Quests.said, place) end
    end
    for id, quest in pairs(tasks.questList) do
        if isOffered[id] and quest.state ~= Quests.offered then Speak(id, Quests.Request) end
        isOffered[id] = quest.state == Quests.offered
    end
    if parameter.intParameter == QEND.TaskMgr.TaskEnum.finish then Speak(parameter.intParameter1, Quests.Thanks) end
end)

-- The opening is for those who begin. Which films a role has seen only the computer knows on which it was.
Hear(GameEvent.GE_PLAYER_INFO, function()
    if player.BaseAttr.Level > 1 then QEND.RoleUtility.SetBool("CUT_SCENE_1", true) end
end)

-- Another role comes, who may have taken them long ago.
function Quests.Reset() isOffered, Quests.said = {}, {} end

Hear(GameEvent.GE_SC_FinishQuestResult, function(answer)
    if answer.result ~= 0 then return Common.ShowTips(MyLoc.Get("UI.Quest.Refused." .. answer.result)) end
    if Quests.Row(answer.id) then Common.ShowTips(MyLoc.Format("UI.Quest.Finished", Quests.Title(answer.id))) end
end)

return Quests
