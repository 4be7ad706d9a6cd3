-- Asks the player what other players want to know from him. UIAsk shows one question at a time at the edge of the
-- screen: first urgent ones, then the others in the order in which they came, and minor ones last. All but the urgent
-- ones wait while he has a window open or fights a boss, and a tip tells him of them. A question whose reason has gone
-- is dropped. If he doesn't answer, the answer is no after a while.
local OnEvent = require "Lua/OnEvent"
local Now = require "Lua/Clock"
local QEND = Native.QEND
local GameEvent, MyLoc = QEND.GameEvent, QEND.MyLoc
local panels = QEND.MainPanelMgr.Instance
local questionPanel, answerSeconds = "UIAsk", 60  -- seconds until a question is answered with no
local tipPanel, readSeconds = "TipShowUI", 1.5  -- seconds that a tip has to be visible until he has read it

local Questions = {}
local questions = {}
local shownQuestion  -- the question in UIAsk, or nil

local function NextQuestion()
    local first
    for _, question in ipairs(questions) do
        if question.isUrgent then return question end
        if not first or first.isMinor and not question.isMinor then first = question end
    end
    return not Common.HasOpenWindow() and not QEND.HPBarManager.Instance.IsHaveBossBar and first or nil
end

-- Returns whether the player sees the world. During a talk, UIMain is hidden.
local function IsInWorld() return panels:IsShow("UIMain") or panels:IsShow("NPCCommonTkPanel") end

-- Returns whether the player knows of this question: he has seen it, or read the tip about it. A tip that the next one
-- replaced at once doesn't count.
local function IsKnown(question)
    local tipShownAt = question.tipShownAt
    return question.endsAt or tipShownAt and (Common.lastMessageAt == tipShownAt or Common.lastMessageAt > tipShownAt + readSeconds)
end

-- Shows a tip about one question that the player can't see yet. If another tip is open, this one waits.
local function ShowWaitingTip()
    if panels:IsShow(tipPanel) or not IsInWorld() then return end
    for _, question in ipairs(questions) do
        if not IsKnown(question) then
            Common.ShowTips(MyLoc.Format("UI.People.Asked", question.text))
            question.tipShownAt = Common.lastMessageAt
            return
        end
    end
end

-- Drops the questions whose reason has gone.
local function DropInvalid()
    local dropped = {}
    for index = #questions, 1, -1 do
        if not questions[index].isValid() then table.insert(dropped, table.remove(questions, index)) end
    end
    for _, question in ipairs(dropped) do
        if question.onDropped then question.onDropped() end
    end
end

-- Shows the question whose turn it is. UIMain calls this several times a second.
function Questions.ShowNext()
    DropInvalid()
    local question = NextQuestion()
    if question and question == shownQuestion and Now() >= question.endsAt then return Questions.Answer(false) end
    if not question then
        if shownQuestion and panels:IsShow(questionPanel) then panels:HideDialog(questionPanel, true) end
        shownQuestion = nil
        ShowWaitingTip()
    elseif question ~= shownQuestion or not panels:IsShow(questionPanel) then
        local panelObject = IsInWorld() and panels:ShowDialog(questionPanel)
        if not panelObject then return end
        if question ~= shownQuestion then question.endsAt = Now() + answerSeconds end  -- counted from when he sees it
        shownQuestion = question
        panelObject:GetEnvTable().Fill(question.text)
    end
end

function Questions.Answer(yes)
    local answered = shownQuestion
    DropInvalid()
    for index, question in ipairs(questions) do
        if question == answered then
            table.remove(questions, index)
            question.onAnswer(yes)
            break
        end
    end
    Questions.ShowNext()
end

-- Adds a question. `isValid` returns whether it still has a reason, and `onAnswer` is called with true or false. `options`
-- may have `isUrgent` or `isMinor`, which put it before or behind the others, and `onDropped`, which is called instead of
-- `onAnswer` when its reason has gone. After a lost connection the server asks again: the same text waits only once.
function Questions.Ask(text, isValid, onAnswer, options)
    for _, question in ipairs(questions) do
        if question.text == text then return end
    end
    options = options or {}
    table.insert(questions, {
        text = text, isValid = isValid, onAnswer = onAnswer,
        isUrgent = options.isUrgent, isMinor = options.isMinor, onDropped = options.onDropped,
    })
    Questions.ShowNext()
end

for _, event in ipairs {GameEvent.GE_UI_OPEN, GameEvent.GE_UI_CLOSE} do OnEvent(event, Questions.ShowNext) end

-- Forgets the questions for the last role.
function Questions.Reset()
    questions = {}
    Questions.ShowNext()
end

return Questions
