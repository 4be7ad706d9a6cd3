-- Shows what the player trains: one line for each row of Lua/Model/Growth, with the next step and what it takes.
local Growth = require "Lua/Model/Growth"
local Items = require "Lua/UI/Items"
local QuestRun = require "Lua/Model/QuestRun"
local Shop = require "Lua/Model/Shop"
local Widgets = require "Lua/UI/Widgets"
local engine, QEND = Native.engine, Native.QEND
local GameEvent, MyLoc = QEND.GameEvent, QEND.MyLoc

local player = QEND.PlayerData.Instance
local list = List:GetComponent(Native.Lui.LTableView)
local commonBag = 0  -- a bag

-- Returns whether the player has what the next step takes, and a text for that.
local function CheckCost(row, data)
    local level = Growth.LevelToReach(row)
    if level then return false, MyLoc.Format("UI.Role.Level", level) end
    if row.buttonText and row.buttonText() then return true, MyLoc.Get(row.buttonText()) end
    if row.isFree then return row.isFree(), row.points and MyLoc.Format("UI.Growth.Point", row.points()) or MyLoc.Get(row.needText) end
    if data.item then
        return player.BagData:GetItemNumber(commonBag, data.item) > 0, Items.Row(data.item).name
    end
    local price = Growth.Price(row)
    return Shop.PlayerGold() >= price, MyLoc.Format("UI.Growth.Gold", price)
end

-- Returns what the next step gives, or all that the steps have given when there is none.
local function StepGains(row, data, isDone)
    if row.gains then return row.gains() end
    if not isDone then return data.gains end
    local totalGains = {}
    for _, gain in ipairs(data.gains) do table.insert(totalGains, {gain[1], gain[2] * (data.most - (data.first or 0))}) end
    return totalGains
end

-- Returns a text that tells why the player can't train this now, and where he finds what he lacks.
local function RefusalText(row, data)
    local level = Growth.LevelToReach(row)
    if level then return MyLoc.Format("UI.Bag.Needs", level) end
    if row.refusalText or row.needText then return MyLoc.Get(row.refusalText or row.needText) end
    for _, goods in pairs(t_shop) do
        if goods.itemId == data.item then return MyLoc.Format("UI.Growth.Sold", t_npc[goods.npc].name) end
    end
    return MyLoc.Get("UI.Growth.Refused")
end

local order = {}  -- the numbers of the rows, in the order in which they show

local function FillLine(index, line)
    line.name = tostring(order[index + 1])
    local row = Growth.rows[order[index + 1]]
    local data, step = t_growth[row.name], row.stepsDone()
    Widgets.SetPicture(line, data.icon, "Icon")
    local progressText = row.stepText and row.stepText() or data.most and ("%d / %d"):format(step, data.most) or tostring(step)
    local isDone = data.most ~= nil and step >= data.most and not (row.buttonText and row.buttonText())
    if row.progress and not isDone then progressText = ("%s  (%d / %d)"):format(progressText, row.progress()) end
    Widgets.SetText(line, ("%s  <color=#F3DFA8>%s</color>"):format(MyLoc.Get("UI.Growth." .. row.name), progressText), "Name")
    Widgets.SetText(line, table.concat(Items.GainTexts(StepGains(row, data, isDone)), row.givesOne and row.givesOne() and "  /  " or "  "), "Words")

    local train = Widgets.Part(line, "Train")
    train:SetActive(not isDone)
    Widgets.Part(line, "Done"):SetActive(isDone)
    local canTrain, text = CheckCost(row, data)
    Widgets.SetText(train, text, "Label")
    Widgets.Part(train, "Label"):GetComponent(engine.Text).color = Widgets.Colour(canTrain and "2B1B05" or "8C0F05")
    Widgets.OnCellClick(line, train, function(number)
        local touchedRow = Growth.rows[number]
        if CheckCost(touchedRow, t_growth[touchedRow.name]) then return touchedRow.train() end
        Common.ShowTips(RefusalText(touchedRow, t_growth[touchedRow.name]))
    end)
end

local function Show()
    for index = 0, #Growth.rows - 1 do list:updateCellAtIndex(index) end
end

-- The minutes count down for a mount that the player has only for a time.
Update = Widgets.EachSecond(self, Show)

local listeners = {}
for _, event in ipairs(Growth.events) do listeners[event] = Show end
OnRegisterEvent, OnRemoveEvent = Widgets.ListenFunctions(listeners)

OnLanguage = Show

function Awake()
    list:SetCellHandle(FillLine)
    Widgets.AttachScrollMark(list, Mark)
end

-- Returns the row's place in the list: 1 for a step that costs nothing, 2 for a crown whose boss the player can beat by
-- now, 3 for all others.
local function ListGroup(row) return Growth.HasFreeStep(row) and 1 or row.isUrgent and row.isUrgent() and 2 or 3 end
local function SortRows()
    order = {}
    for group = 1, 3 do
        for number, row in ipairs(Growth.rows) do
            if ListGroup(row) == group then table.insert(order, number) end
        end
    end
end

function OnShow()
    Growth.RequestPoints()
    if QuestRun.IsReopening("UIGrowth") and order[1] then return Show() end
    SortRows()
    list.cellsCount = #Growth.rows
    list:reloadData()
end
