-- Asks the player what other players want to know from him. UIAsk shows one question at a time at the edge of the
-- screen: first urgent ones, then the others in the order in which they came. These wait while he has a window open or
-- fights a boss, and a tip tells him of them. A question whose reason has gone is dropped. If he doesn't answer, the
-- answer is no after a while.
local OnEvent = require "Lua/OnEvent"
local Now = require "Lua/Clock"
local QEND = Native.QEND
local GameEvent, MyLoc = QEND.GameEvent, QEND.MyLoc
local panels = QEND.MainPanelMgr.Instance
local panel, answerSeconds = "UIAsk", 60  -- seconds until a question is answered with no
local tip, readSeconds = "TipShowUI", 1.5  -- seconds that a tip has to be visible until he has read it

local Questions = {}
local questions = {}
local shown  -- the question in UIAsk, or nil

local function NextQuestion()
    local first
    for _, question in ipairs(questions) do
        if question.isUrgent then return question end
        first = first or question
    end
    return not Common.HasOpenWindow() and not QEND.HPBarManager.Instance.IsHaveBossBar and first or nil
end

-- Returns whether the player sees the world. During a talk, UIMain is hidden.
local function IsInWorld() return panels:IsShow("UIMain") or panels:IsShow("NPCCommonTkPanel") end

-- Returns whether the player knows of this question: he has seen it, or read the tip about it. A tip that the next one
-- replaced at once doesn't count.
local function IsKnown(question)
    local at = question.toldAt
    return question.ends or at and (Common.messageAt == at or Common.messageAt > at + readSeconds)
end

-- Shows a tip about one question that the player can't see yet. If another tip is open, this one waits.
local function TellOfWaiting()
    if panels:IsShow(tip) or not IsInWorld() then return end
    for _, question in ipairs(questions) do
        if not IsKnown(question) then
            Common.ShowTips(MyLoc.Format("UI.People.Asked", question.text))
            question.toldAt = Common.messageAt
            return
        end
    end
end

-- Shows the question whose turn it is. UIMain calls this several times a second.
function Questions.ShowNext()
    for place = #questions, 1, -1 do
        if not questions[place].isValid() then table.remove(questions, place) end
    end
    local question = NextQuestion()
    if question and question == shown and Now() >= question.ends then return Questions.Answer(false) end
    if not question then
        if shown and panels:IsShow(panel) then panels:HideDialog(panel, true) end
        shown = nil
        TellOfWaiting()
    elseif question ~= shown or not panels:IsShow(panel) then
        local notice = IsInWorld() and panels:ShowDialog(panel)
        if not notice then return end
        if question ~= shown then question.ends = Now() + answerSeconds end  -- counted from when he sees it
        shown = question
        notice:GetEnvTable().Fill(question.text)
    end
end

function Questions.Answer(yes)
    for place, question in ipairs(questions) do
        if question == shown then
            table.remove(questions, place)
            if question.isValid() then question.answer(yes) end
            break
        end
    end
    Questions.ShowNext()
end

-- Adds a question. `isValid` returns whether it still has a reason, `answer` is called with true or false, and `isUrgent`
-- puts it before the others. After a lost connection the server asks again: the same text waits only once.
function Questions.Ask(text, isValid, answer, isUrgent)
    for _, question in ipairs(questions) do
        if question.text == text then return end
    end
    table.insert(questions, {text = text, isValid = isValid, answer = answer, isUrgent = isUrgent})
    Questions.ShowNext()
end

for _, event in ipairs {GameEvent.GE_UI_OPEN, GameEvent.GE_UI_CLOSE} do OnEvent(event, Questions.ShowNext) end

-- Forgets the questions for the last role.
function Questions.Reset()
    questions = {}
    Questions.ShowNext()
end

return Questions
