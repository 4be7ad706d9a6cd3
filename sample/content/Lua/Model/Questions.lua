-- Asks the player what other players want to know from him. UIAsk shows one question at a time at the edge of the
-- screen: first urgent ones, then the others in the order in which they came. These wait while he has a window open or
-- fights a boss, and a tip tells him of them. A question whose reason has gone is dropped. If he doesn't answer, the
-- answer is no after a while.
local Hear = require "Lua/Hear"
local Now = require "Lua/Clock"
local QEND = Native.QEND
local GameEvent, MyLoc = QEND.GameEvent, QEND.MyLoc
local panels = QEND.MainPanelMgr.Instance
local panel, waits = "UIAsk", 60  -- seconds until a question is answered with no
local tip, readable = "TipShowUI", 1.5  -- seconds that a tip has to be visible until he has read it

local Questions = {}
local questions = {}
local shown  -- the question in UIAsk, or nil

local function Next()
    local first
    for _, question in ipairs(questions) do
        if question.hurries then return question end
        first = first or question
    end
    return not Common.IsReading() and not QEND.HPBarManager.Instance.IsHaveBossBar and first or nil
end

-- Returns whether the player sees the world. During a talk, UIMain is hidden.
local function IsInWorld() return panels:IsShow("UIMain") or panels:IsShow("NPCCommonTkPanel") end

-- Returns whether the player knows of this question: he has seen it, or read the tip about it. A tip that the next one
-- replaced at once doesn't count.
local function IsTold(question)
    local at = question.toldAt
    return question.ends or at and (Common.toldAt == at or Common.toldAt > at + readable)
end

-- Shows a tip about one question that the player can't see yet. If another tip is open, this one waits.
local function TellOfWaiting()
    if panels:IsShow(tip) or not IsInWorld() then return end
    for _, question in ipairs(questions) do
        if not IsTold(question) then
            Common.ShowTips(MyLoc.Format("UI.People.Asked", question.text))
            question.toldAt = Common.toldAt
            return
        end
    end
end

-- Shows the question whose turn it is. UIMain calls this several times a second.
function Questions.Look()
    for place = #questions, 1, -1 do
        if not questions[place].holds() then table.remove(questions, place) end
    end
    local question = Next()
    if question and question == shown and Now() >= question.ends then return Questions.Answer(false) end
    if not question then
        if shown and panels:IsShow(panel) then panels:HideDialog(panel, true) end
        shown = nil
        TellOfWaiting()
    elseif question ~= shown or not panels:IsShow(panel) then
        local notice = IsInWorld() and panels:ShowDialog(panel)
        if not notice then return end
        if question ~= shown then question.ends = Now() + waits end  -- counted from when he sees it
        shown = question
        notice:GetEnvTable().Fill(question.text)
    end
end

function Questions.Answer(yes)
    for place, question in ipairs(questions) do
        if question == shown then
            table.remove(questions, place)
            if question.holds() then question.answer(yes) end
            break
        end
    end
    Questions.Look()
end

-- Adds a question. `holds` returns whether it still has a reason, `answer` is called with true or false, and `hurries`
-- puts it before the others. After a lost connection the server asks again: the same text waits only once.
function Questions.Ask(text, holds, answer, hurries)
    for _, question in ipairs(questions) do
        if question.text == text then return end
    end
    table.insert(questions, {text = text, holds = holds, answer = answer, hurries = hurries})
    Questions.Look()
end

for _, event in ipairs {GameEvent.GE_UI_OPEN, GameEvent.GE_UI_CLOSE} do Hear(event, Questions.Look) end

-- Forgets the questions for the last role.
function Questions.Reset()
    questions = {}
    Questions.Look()
end

return Questions
