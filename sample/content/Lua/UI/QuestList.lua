-- The lines of UIMain that tell what the player has to do. A touch of a line goes on with its quest. The last line,
-- where no finger is yet, tells what the player does by himself, and a touch ends that.
local Clicks = require "Lua/UI/Clicks"
local Guide = require "Lua/UI/Guide"
local QuestRun = require "Lua/Model/QuestRun"
local Quests = require "Lua/Model/Quests"
local Widgets = require "Lua/UI/Widgets"
local engine, QEND = Native.engine, Native.QEND
local MyLoc = QEND.MyLoc

local QuestList = {}

local function FollowEntry(link)
    if link == "stop" then return QuestRun.StopPlayer() end
    local panel = link:match("^panel:(.+)$")
    if panel then QEND.MainPanelMgr.Instance:ShowDialog(panel) else Common.FollowLink(link) end
end

-- The rows are never made anew, as a finger may be on its way to one.
local shownLines, defaultHeight = {}, 0  -- the lines in the rows, and how high a row is
local function FillRows(list, lines)
    shownLines = lines
    for number = list.transform.childCount + 1, #lines do
        local row = QEND.CommonTools.AddSubChild(list, "UI/Prefabs/Main/QuestLine")
        row.name, defaultHeight = tostring(number), row.transform.size.y
        Widgets.OnClick(row, function() FollowEntry(shownLines[number].link) end)
    end
    local layout, height = list:GetComponent(engine.Layout), 0
    for number, row in ipairs(list:Children()) do
        local line = lines[number]
        row:SetActive(line ~= nil)
        if line then
            Clicks.SetMeaning(row, line.link)
            row:GetComponent(QEND.RichLable).text = line.text
            row.transform.sizeDelta = {x = row.transform.size.x, y = line.height or defaultHeight}
            height = height + row.transform.size.y + layout.spacing.y
        end
    end
    list.transform.sizeDelta = {x = list.transform.sizeDelta.x, y = height}
    layout:Arrange()
end

local function Coloured(text, colour) return ("<color=#%s>%s</color>"):format(colour, text) end

-- Adds the quest's title and a picture of its reward above its line.
local function AddTitle(line, id)
    local item = Quests.Row(id).reward.item
    local reward = t_item[item] or t_equip[item]
    local picture = reward and ("  <image name=%s,1.2/>"):format(reward.icon) or ""
    -- The small blank makes up for what a RichLable has before its first line.
    line.text = Coloured(Quests.Title(id), "F3DFA8") .. picture .. "\n<size=9> </size>" .. line.text
    line.height = 62
end

-- Returns the lines for these quests. `statusText` is the text for what the player does by himself, or nil.
local function MakeLines(questIds, statusText)
    local lines = {}
    local function Add(text, link, isDone)
        table.insert(lines, {text = Coloured(text, isDone and "FFD23C" or "9FD3F5"), link = link})
    end
    -- A new player has yet to learn what the lines are for: a single one is enough.
    local isNew = Guide.NextStep() == "Quest" and #questIds > 0
    for number = 1, math.min(#questIds, isNew and 1 or 3) do
        local id = questIds[number]
        -- The others show their titles: both would be too long for a line.
        local showsNextStep = number == 1 or Quests.State(id) == Quests.running
        local text, isNext = showsNextStep and Quests.NextStepText(id) or Quests.Title(id), QuestRun.IsNext(id)
        Add(isNext and "! " .. text or text, "quest:" .. id, isNext or Quests.IsGoalReached(id))
    end
    if questIds[1] then AddTitle(lines[1], questIds[1]) end
    if Quests.NextLevelText() then Add(Quests.NextLevelText(), "panel:UIQuest") end
    if not isNew then
        for _, other in ipairs(Quests.OtherEntries()) do Add(table.unpack(other)) end
    end
    if #lines == 0 then Add(MyLoc.Get("UI.Quest.AllDone"), "panel:UIQuest") end
    if statusText then Add(statusText, "stop", true) end
    return lines
end

local shownStatusText

-- Shows the lines. `mark` is the picture beside them, which tells whether the first quest is done.
function QuestList.Show(list, mark)
    local questIds = Quests.All()
    shownStatusText = QuestRun.StatusText()
    FillRows(list, MakeLines(questIds, shownStatusText))
    list.transform.parent.sizeDelta = {x = 352, y = math.max(70, list.transform.size.y + 12)}
    mark:GetComponent(QEND.SpriteSwith):SetSpriteByIndex(#questIds > 0 and Quests.IsGoalReached(questIds[1]) and 1 or 0)
end

-- Returns whether the player does something else by himself now than the lines tell.
function QuestList.IsStale() return QuestRun.StatusText() ~= shownStatusText end

return QuestList
