-- Short functions for the parts of a panel. Its objects come from the panel's "Injections".
local Clicks = require "Lua/UI/Clicks"
local SentWords = require "Lua/UI/SentWords"
local engine = Native.engine

local Widgets = {}

function Widgets.Part(object, name) return object.transform:Find(name).gameObject end

-- Shortens a text that has no room for all of it, and ends it with dots.
local function Shorten(label, maxWidth)
    local text = label.text
    local letterCount = not text:find("[<\n]") and label.preferredWidth > maxWidth and utf8.len(text) or 0
    while letterCount > 1 and label.preferredWidth > maxWidth do
        letterCount = letterCount - 1
        label.text = text:sub(1, utf8.offset(text, letterCount + 1) - 1) .. "…"
    end
end

-- Sets the text of the object itself or of its child with this name.
function Widgets.SetText(object, text, child)
    local owner = child and Widgets.Part(object, child) or object
    local label = owner:GetComponent(engine.Text)
    label.text = text
    if not label.wraps then Shorten(label, label.rectTransform.size.x) end
end

-- Sets the picture (such as "Common:Heart") of the object itself or of its child with this name.
function Widgets.SetPicture(object, picture, child)
    local owner = child and Widgets.Part(object, child) or object
    owner:GetComponent(engine.Image).sprite = Native.QEND.AtlasSpriteManager.Instance:GetSprite(picture)
end

-- Sets the texts at the left and the right of a line: its children "Name" and "Note", which share its width.
function Widgets.SetLine(line, name, note)
    local function Label(child) return Widgets.Part(line, child):GetComponent(engine.Text) end
    Widgets.SetText(line, note, "Note")
    Widgets.SetText(line, name, "Name")
    Shorten(Label("Name"), Label("Name").rectTransform.size.x - Label("Note").preferredWidth - 12)
end

-- Shows a price beside the text of a copy of People/ActionButton, or only the text without a price. If there is no room
-- for both, the text is shortened, never the price. `picture` is the part that shows what the player pays with; default:
-- "Coin".
function Widgets.ShowPrice(button, price, picture)
    local coin, amount, label = Widgets.Part(button, picture or "Coin"), Widgets.Part(button, "Price"), Widgets.Part(button, "Label")
    coin:SetActive(price ~= nil)
    amount:SetActive(price ~= nil)
    label.transform.anchoredPosition = {x = 0, y = 0}
    if not price then return end
    local text, number = label:GetComponent(engine.Text), amount:GetComponent(engine.Text)
    number.text = ("%.0f"):format(price)
    local margin, gap, coinWidth = 4, 5, coin.transform.size.x
    local priceWidth = gap + coinWidth + gap + number.preferredWidth
    Shorten(text, button.transform.size.x - 2 * margin - priceWidth)
    local labelWidth = text.preferredWidth
    local left = -(labelWidth + priceWidth) / 2
    label.transform.anchoredPosition = {x = left + labelWidth / 2, y = 0}
    coin.transform.anchoredPosition = {x = left + labelWidth + gap + coinWidth / 2, y = 0}
    amount.transform.anchoredPosition = {x = left + labelWidth + gap + coinWidth + gap, y = 0}
end

-- Shows the text and the price of something to do on a copy of People/ActionButton. `look` has the fields
--  isGolden  whether the button stands out
--  colour  the colour of the text if it doesn't
--  priceColour  the colour of the price if it doesn't; default: `colour`
--  picture  the part that shows what the player pays with, as for ShowPrice
function Widgets.ShowAction(button, text, price, look)
    Widgets.Part(button, "Golden"):SetActive(look.isGolden)
    Widgets.SetText(button, text, "Label")
    Widgets.ShowPrice(button, price, look.picture)
    local onGold = look.isGolden and "2B1B05"
    Widgets.Part(button, "Label"):GetComponent(engine.Text).color = Widgets.Colour(onGold or look.colour)
    Widgets.Part(button, "Price"):GetComponent(engine.Text).color = Widgets.Colour(onGold or look.priceColour or look.colour)
end

-- Returns the colour for "RRGGBB".
function Widgets.Colour(text)
    local Channel = function(start) return tonumber(text:sub(start, start + 1), 16) / 255 end
    return engine.Color(Channel(1), Channel(3), Channel(5), 1)
end

-- Calls the function when the button is touched, which also makes a sound.
function Widgets.OnClick(object, call)
    if not object:GetComponent(Native.QEND.UIClickSound) then object:AddComponent(Native.QEND.UIClickSound) end
    Clicks.AddHandler(object, call)
end

-- Presses a button, for a key that does the same.
function Widgets.Tap(object) object:GetComponent(engine.Button):Tap() end

function Widgets.OpenOnClick(object, panel)
    Widgets.OnClick(object, function() Native.QEND.MainPanelMgr.Instance:ShowDialog(panel) end)
end

local listeningCells = setmetatable({}, {__mode = "k"})

-- Cells are reused for other entries: so each listens only once, and `call` gets the number that the cell has when it
-- is touched. `button` is the cell or a part of it.
function Widgets.OnCellClick(cell, button, call)
    if listeningCells[cell] then return end
    listeningCells[cell] = true
    Widgets.OnClick(button, function() call(tonumber(cell.name)) end)
end

-- Fills a list with a row for each entry, named by its number; `showEntry` gets the row and its entry. The old rows are
-- removed.
function Widgets.Fill(list, entries, template, showEntry)
    local listTransform = list.transform
    Native.QEND.CommonTools.HideChild(listTransform)
    Native.QEND.CommonTools.CleanUpChild(listTransform)
    local layout = list:GetComponent(engine.Layout)
    local height, gap = 0, layout.spacing.y
    for number, entry in ipairs(entries) do
        local row = Native.QEND.CommonTools.AddSubChild(list, template)
        row.name = tostring(number)
        showEntry(row, entry)
        height = height + row.transform.size.y + gap
    end
    listTransform.sizeDelta = {x = listTransform.sizeDelta.x, y = height}
    layout:Arrange()  -- else the first frame of a panel that opens would show them all in one place
end

-- Fills the list of a Common/ListWindow. `describeEntry` gets an entry and its line, and returns its name, its note, the
-- function for a touch or nil, and whether it is the chosen one.
function Widgets.FillLines(list, entries, describeEntry)
    Widgets.Fill(list, entries, "UI/Prefabs/Day/ListRow", function(line, entry)
        local name, note, onTouch, isChosen = describeEntry(entry, line)
        Widgets.SetLine(line, name, note)
        Widgets.Part(line, "Chosen"):SetActive(isChosen == true)
        if onTouch then Widgets.OnClick(line, onTouch) end
    end)
end

-- Lays a list of the kinds in `Lui` out for so many cells: from its top, or so that what is in view stays where it is.
-- `movedRows` tells by how many rows that has moved down meanwhile.
function Widgets.LayOutGrid(grid, count, toTop, movedRows)
    local content = Widgets.Part(grid, "container").transform
    local bottomOffset = grid:getContentOffset().y + content.size.y
    grid.cellsCount = count
    grid:reloadData(toTop)
    if toTop then return end
    grid:setContentOffset({x = 0, y = bottomOffset - content.size.y + (movedRows or 0) * (grid.cellsSize.y + grid.spacing.y)})
end

-- Fills the line of buttons of a Common/ListWindow: each entry has its text and the function for a touch, or nil for a
-- button that can't be touched now. One with `isGolden` stands out. The buttons stay: a finger may be on its way to one.
local buttonEntries = setmetatable({}, {__mode = "k"})  -- the entries of each line

function Widgets.FillButtons(line, entries)
    buttonEntries[line] = entries
    for number = line.transform.childCount + 1, #entries do
        local button = Native.QEND.CommonTools.AddSubChild(line, "UI/Prefabs/Day/ListButton")
        button.name = tostring(number)
        Widgets.OnClick(button, function() buttonEntries[line][number][2]() end)
    end
    for number, button in ipairs(line:Children()) do
        local entry = entries[number]
        button:SetActive(entry ~= nil)
        if entry then
            local canTouch = entry[2] ~= nil
            button:GetComponent(engine.Button).enabled = canTouch
            Widgets.ShowAction(button, entry[1], nil, {isGolden = canTouch and entry.isGolden or false, colour = canTouch and "EEF3F7" or "8796A3"})
        end
    end
end

-- Shows in a copy of the template Common/ScrollMark how far from its lower end a view is scrolled (0 to 1). The mark is
-- hidden when everything is in view.
function Widgets.ShowScrollMark(mark, share, view, content)
    mark:SetActive(content.transform.size.y > view.transform.size.y + 1)
    local thumb = mark.transform:Find("Thumb")
    local maxOffset = mark.transform.size.y - thumb.size.y
    thumb.anchoredPosition = {x = 0, y = (math.max(0, math.min(share, 1)) - 1) * maxOffset}
end

-- Does the same for a list of the kinds in `Lui`, each time it scrolls.
function Widgets.AttachScrollMark(list, mark)
    list.onScrollingHandler = function(share) Widgets.ShowScrollMark(mark, share, list.gameObject, list.containerObj) end
end

-- Shows the choices of one of the settings in Lua/Settings, and sets what the player touches.
function Widgets.ShowChoices(holder, setting)
    local chosen = setting.Get()
    Widgets.Fill(holder, setting.choices, "UI/Prefabs/Common/Choice", function(button, choice)
        Widgets.SetText(button, Native.QEND.MyLoc.Get(choice[2]), "Label")
        Widgets.Part(button, "Chosen"):SetActive(choice[1] == chosen)
        Widgets.OnClick(button, function()
            setting.Set(choice[1])
            Widgets.ShowChoices(holder, setting)
        end)
    end)
end

-- Calls the function after so many seconds, unless the object ends before. Returns the timer, which can be cancelled.
function Widgets.After(object, seconds, call)
    local timer = engine.Tweens.Number(object, function() return 0 end, function() end, 1, seconds)
    timer:OnEnd(call)
    return timer
end

-- Returns a function that calls `call` at once, but at most four times a second, however often it is called itself.
function Widgets.Throttle(object, call)
    local isResting, isCallPending = false, false
    local function CallThrottled()
        if isResting then
            isCallPending = true
            return
        end
        isResting, isCallPending = true, false
        Widgets.After(object, 0.25, function()
            isResting = false
            if isCallPending then CallThrottled() end
        end)
        call()
    end
    return CallThrottled
end

-- Returns the `Update` of a panel that calls `call` once a second while the panel is open: for texts that count down.
function Widgets.EachSecond(panel, call)
    local shownSecond
    return function()
        local second = Native.QEND.UiUtil.GetNowTimeStamp()
        if not panel.IsShown or second == shownSecond then return end
        shownSecond = second
        call()
    end
end

-- Returns the text in the field, without blanks around it.
function Widgets.TypedText(field)
    return field:GetComponent(engine.InputField).text:match("^%s*(.-)%s*$")
end

-- Lets the player go on typing in a field when he touches something else in its window. Otherwise the letters that he types
-- next would be lost.
function Widgets.KeepFocus(window, field)
    Native.QEND.UIEventListener.Get(window).onSelect = function() field:GetComponent(engine.InputField):Focus() end
end

-- These functions are for a field whose words come back when the server hasn't got them or refuses them:
-- Lua/UI/SentWords.lua.
Widgets.ClearSent, Widgets.SetFieldPurpose, Widgets.RestoreSent = SentWords.ClearSent, SentWords.SetFieldPurpose, SentWords.RestoreSent

-- Listens to events for a while, with a function for each event. Returns two functions: the first one begins to listen,
-- the second one ends it. For a panel, which listens while it is open, these are
--
--     OnRegisterEvent, OnRemoveEvent = Widgets.ListenFunctions {[GameEvent.GE_LOGIN_MSG] = OnLogin}
function Widgets.ListenFunctions(listeners)
    local events = Native.QEND.CoreEntry.gEventMgr
    return function()
        for event, listener in pairs(listeners) do events:AddListener(event, listener, false) end
    end, function()
        if not IsAlive(events) then return end  -- the game ends
        for event, listener in pairs(listeners) do events:RemoveListener(event, listener) end
    end
end

return Widgets
