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

local function Follow(link)
    if link == "stop" then return QuestRun.StopPlayer() end
    local panel = link:match("^panel:(.+)$")
    if panel then QEND.MainPanelMgr.Instance:ShowDialog(panel) else Common.FollowLink(link) end
end

-- The rows are never made anew, as a finger may be on its way to one.
local shown, usualHeight = {}, 0  -- the lines in the rows, and how high a row is
local function Fill(list, lines)
    shown = lines
    for number = list.transform.childCount + 1, #lines do
        local row = QEND.CommonTools.AddSubChild(list, "UI/Prefabs/Main/QuestLine")
        row.name, usualHeight = tostring(number), row.transform.size.y
        Widgets.OnClick(row, function() Follow(shown[number].link) end)
    end
    local layout, height = list:GetComponent(engine.Layout), 0
    for number, row in ipairs(list:Children()) do
        local line = lines[number]
        row:SetActive(line ~= nil)
        if line then
            Clicks.SetMeaning(row, line.link)
            row:GetComponent(QEND.RichLable).text = line.text
            row.transform.sizeDelta = {x = row.transform.size.x, y = line.height or usualHeight}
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

-- Returns the lines for these quests. `run` is the text for what the player does by himself, or nil.
local function Lines(all, run)
    local lines = {}
    local function Add(text, link, isDone)
        table.insert(lines, {text = Coloured(text, isDone and "FFD23C" or "9FD3F5"), link = link})
    end
    -- A new player has yet to learn what the lines are for: a single one is enough.
    local isNew = Guide.NextStep() == "Quest" and #all > 0
    for number = 1, math.min(#all, isNew and 1 or 3) do
        local id = all[number]
        -- The others show their titles: both would be too long for a line.
        local isTold = number == 1 or Quests.State(id) == Quests.running
        local text, isNext = isTold and Quests.NextStepText(id) or Quests.Title(id), QuestRun.IsNext(id)
        Add(isNext and "! " .. text or text, "quest:" .. id, isNext or Quests.IsDone(id))
    end
    if all[1] then AddTitle(lines[1], all[1]) end
    if Quests.NextLevelText() then Add(Quests.NextLevelText(), "panel:UIQuest") end
    if not isNew then
        for _, other in ipairs(Quests.OtherEntries()) do Add(table.unpack(other)) end
    end
    if #lines == 0 then Add(MyLoc.Get("UI.Quest.AllDone"), "panel:UIQuest") end
    if run then Add(run, "stop", true) end
    return lines
end

local shownRun

-- Shows the lines. `mark` is the picture beside them, which tells whether the first quest is done.
function QuestList.Show(list, mark)
    local all = Quests.All()
    shownRun = QuestRun.StatusText()
    Fill(list, Lines(all, shownRun))
    list.transform.parent.sizeDelta = {x = 352, y = math.max(70, list.transform.size.y + 12)}
    mark:GetComponent(QEND.SpriteSwith):SetSpriteByIndex(#all > 0 and Quests.IsDone(all[1]) and 1 or 0)
end

-- Returns whether the player does something else by himself now than the lines tell.
function QuestList.IsStale() return QuestRun.StatusText() ~= shownRun end

return QuestList
