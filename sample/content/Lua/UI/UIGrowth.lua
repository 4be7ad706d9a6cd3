-- Shows what the player trains, on a tab for each kind. A line for each row of Lua/Model/Growth tells what it is, what
-- the next step gives, and what that takes. Each line keeps its place and its row: a finger may be on its way to it.
local Clicks = require "Lua/UI/Clicks"
local Growth = require "Lua/Model/Growth"
local Items = require "Lua/UI/Items"
local Shop = require "Lua/Model/Shop"
local Widgets = require "Lua/UI/Widgets"
local engine, QEND = Native.engine, Native.QEND
local MyLoc = QEND.MyLoc

local player = QEND.PlayerData.Instance
local commonBag = 0  -- a bag
local view = List:GetComponent(engine.ScrollView)
local tab = 1

-- Returns a text that tells who sells this item, or that the player has none.
local function WhereToGet(item)
    for _, goods in pairs(t_shop) do
        if goods.itemId == item then return MyLoc.Format("UI.Growth.Sold", t_npc[goods.npc].name) end
    end
    return MyLoc.Format("UI.Growth.Have", 0)
end

-- Returns what the player can do in this row:
--  text  the text of the button; without it there is no button
--  price  how much gold, or how many things of the kind `item`, that takes. Optional
--  canDo  whether he can do it now
--  note  the text below the button, or in its place. If he can't do it now this is the reason
--  isDone  whether there is no further step
--  hasGains  whether he has the gains already: then neither they nor the button stand out
local function FindAction(row)
    local data, level = t_growth[row.name], Growth.LevelToReach(row)
    if level then return {note = MyLoc.Format("UI.Bag.Needs", level)} end
    if row.buttonText and row.buttonText() then
        local warning = row.warning and row.warning()
        return {text = MyLoc.Get(row.buttonText()), canDo = true, note = warning and MyLoc.Get(warning), hasGains = row.hasGains and row.hasGains()}
    end
    if data.most and row.stepsDone() >= data.most then return {note = MyLoc.Get("UI.Growth.Done"), isDone = true} end
    local verb = MyLoc.Get(row.verb or "UI.Growth.Train")
    if row.isFree then
        local canDo = row.isFree()
        local text = row.points and MyLoc.Format(row.pointsText, row.points()) or canDo and verb or nil
        return {text = text, canDo = canDo, note = not canDo and MyLoc.Get(row.needText or "UI.Growth.Refused") or nil}
    end
    if data.item then
        local count = player.BagData:GetItemNumber(commonBag, data.item)
        local note = count > 0 and MyLoc.Format("UI.Growth.Have", count) or WhereToGet(data.item)
        return {text = verb, price = 1, item = data.item, canDo = count > 0, note = note}
    end
    local price = Growth.Price(row)
    local canPay = Shop.PlayerGold() >= price
    return {text = verb, price = price, canDo = canPay, note = not canPay and MyLoc.Get("UI.Shop.Refused.2") or nil}
end

-- Returns what the next step gives, or all that the steps have given when there is none.
local function StepGains(row, data, isDone)
    if row.gains then return row.gains() end
    if not isDone then return data.gains end
    local totalGains = {}
    for _, gain in ipairs(data.gains) do table.insert(totalGains, {gain[1], gain[2] * (data.most - data.first)}) end
    return totalGains
end

-- Returns how far the player is with a row. A single step needs no figures.
local function ProgressText(row, data, isDone)
    local step = row.stepsDone()
    local text = row.stepText and row.stepText() or data.most == 1 and "" or data.most and ("%d / %d"):format(step, data.most) or tostring(step)
    return row.progress and not isDone and text .. "   " .. MyLoc.Format("UI.Growth.Points", row.progress()) or text
end

local function ShowButton(line, action)
    local button, note, status = Widgets.Part(line, "Train"), Widgets.Part(line, "Note"), Widgets.Part(line, "Status")
    button:SetActive(action.text ~= nil)
    note:SetActive(action.text ~= nil and action.note ~= nil)
    status:SetActive(action.text == nil)
    Widgets.SetText(action.text and note or status, action.note or "")
    status:GetComponent(engine.Text).color = Widgets.Colour(action.isDone and "8FE388" or "B9C6D1")
    if not action.text then return end
    button.transform.anchoredPosition = {x = button.transform.anchoredPosition.x, y = action.note and 9 or 0}
    if action.item then Widgets.SetPicture(button, Items.Picture(action.item), "Item") end
    Widgets.ShowAction(button, action.text, action.price,
        {isGolden = action.canDo and not action.hasGains, colour = action.canDo and "EEF3F7" or "B9C6D1", priceColour = "FF7A66", picture = action.item and "Item"})
end

local function ShowLine(line, row)
    local data, action = t_growth[row.name], FindAction(row)
    Widgets.SetPicture(line, data.icon, "Icon")
    Widgets.Part(line, "News"):SetActive(Growth.HasFreeStep(row))
    Widgets.SetText(line, ("%s  <color=#F3DFA8>%s</color>"):format(MyLoc.Get("UI.Growth." .. row.name), ProgressText(row, data, action.isDone)), "Name")
    Widgets.SetText(line, row.aboutText and row.aboutText() or MyLoc.Get("UI.Growth.About." .. row.name), "Words")
    local separator = row.givesOne and row.givesOne() and "\n" .. MyLoc.Get("UI.Growth.Or") .. " " or "\n"
    Widgets.SetText(line, table.concat(Items.GainTexts(StepGains(row, data, action.isDone)), separator), "Gains")
    Widgets.Part(line, "Gains"):GetComponent(engine.Text).color = Widgets.Colour(action.hasGains and "B9C6D1" or "8FE388")
    ShowButton(line, action)
end

local function Line(number) return Lines.transform:Find(tostring(number)).gameObject end
local function TabOf(row) return row.tab or 1 end

local function Show()
    local hasNews = {}
    for number, row in ipairs(Growth.rows) do
        if TabOf(row) == tab then ShowLine(Line(number), row) end
        hasNews[TabOf(row)] = hasNews[TabOf(row)] or Growth.HasFreeStep(row)
    end
    for index, toggle in ipairs(Tabs:Children()) do Widgets.Part(toggle, "News"):SetActive(hasNews[index] == true) end
end

local function MarkScroll() Widgets.ShowScrollMark(Mark, view.verticalPosition, List, Lines) end

local function OpenTab(number)
    tab = number
    local layout = Lines:GetComponent(engine.Layout)
    local height = -layout.spacing.y
    for index, row in ipairs(Growth.rows) do
        local line = Line(index)
        line:SetActive(TabOf(row) == tab)
        if line.activeSelf then height = height + line.transform.size.y + layout.spacing.y end
    end
    Lines.transform.sizeDelta = {x = Lines.transform.sizeDelta.x, y = height}
    layout:Arrange()
    view.verticalPosition = 1
    MarkScroll()
    Show()
end

-- The minutes count down for a mount that the player has only for a time.
Update = Widgets.EachSecond(self, Show)

local listeners = {}
for _, event in ipairs(Growth.events) do listeners[event] = Show end
OnRegisterEvent, OnRemoveEvent = Widgets.ListenFunctions(listeners)

OnLanguage = Show

function Awake()
    view.onChange:Add(MarkScroll)
    Widgets.Fill(Lines, Growth.rows, "UI/Prefabs/Growth/Line", function(line, row)
        Widgets.OnClick(Widgets.Part(line, "Train"), function()
            local action = FindAction(row)
            if action.canDo then return row.train() end
            Common.ShowTips(action.note)
        end)
    end)
    -- A world may have no rows for a tab.
    local hasRows = {}
    for _, row in ipairs(Growth.rows) do hasRows[TabOf(row)] = true end
    for index, toggle in ipairs(Tabs:Children()) do
        toggle:SetActive(hasRows[index] == true)
        if hasRows[index] and not hasRows[tab] then tab = index end
        toggle:GetComponent(engine.Toggle).isOn = index == tab
        toggle:GetComponent(QEND.ToggleText).action = function(number, isOn)
            if isOn and self.IsShown then Clicks.CallWithActiveButton(toggle, function() OpenTab(number) end) end
        end
    end
    OpenTab(tab)
end

function OnShow()
    Growth.RequestPoints()
    Show()
end
