-- Short ways to the parts of a panel. Objects come from the panel's "Injections".
local Clicks = require "Lua/UI/Clicks"
local SentWords = require "Lua/UI/SentWords"
local engine = Native.engine

local Widgets = {}

function Widgets.Part(object, name) return object.transform:Find(name).gameObject end

-- A line that has no room for all of it ends in dots.
local function Shorten(label, room)
    local text = label.text
    local letters = not text:find("[<\n]") and label.preferredWidth > room and utf8.len(text) or 0
    while letters > 1 and label.preferredWidth > room do
        letters = letters - 1
        label.text = text:sub(1, utf8.offset(text, letters + 1) - 1) .. "…"
    end
end

-- The text on the object itself or on the child of that name.
function Widgets.SetText(object, text, child)
    local owner = child and Widgets.Part(object, child) or object
    local label = owner:GetComponent(engine.Text)
    label.text = text
    if not label.wraps then Shorten(label, label.rectTransform.size.x) end
end

-- A picture ("Common:Heart") on the object itself or on the child of that name.
function Widgets.SetPicture(object, picture, child)
    local owner = child and Widgets.Part(object, child) or object
    owner:GetComponent(engine.Image).sprite = Native.QEND.AtlasSpriteManager.Instance:GetSprite(picture)
end

-- What a line has at its left and at its right: the children "Name" and "Note", which share its width.
function Widgets.SetLine(line, name, note)
    local function Label(child) return Widgets.Part(line, child):GetComponent(engine.Text) end
    Widgets.SetText(line, note, "Note")
    Widgets.SetText(line, name, "Name")
    Shorten(Label("Name"), Label("Name").rectTransform.size.x - Label("Note").preferredWidth - 12)
end

-- "RRGGBB"
function Widgets.Colour(text)
    local part = function(at) return tonumber(text:sub(at, at + 1), 16) / 255 end
    return engine.Color(part(1), part(3), part(5), 1)
end

-- Whatever can be pressed makes a sound.
function Widgets.OnClick(object, call)
    if not object:GetComponent(Native.QEND.UIClickSound) then object:AddComponent(Native.QEND.UIClickSound) end
    Clicks.Hear(object, call)
end

-- For a key, which does what a finger would there.
function Widgets.Tap(object) object:GetComponent(engine.Button):Tap() end

function Widgets.Opens(object, panel)
    Widgets.OnClick(object, function() Native.QEND.MainPanelMgr.Instance:ShowDialog(panel) end)
end

local heard = setmetatable({}, {__mode = "k"})

-- The cells of a list are used again and again, so each is heard once: `call` gets the number that is its name by then.
-- `button` is the cell or a part of it.
function Widgets.HearCell(cell, button, call)
    if heard[cell] then return end
    heard[cell] = true
    Widgets.OnClick(button, function() call(tonumber(cell.name)) end)
end

-- Fills a list with a row for each entry, named by its number; `show` gets the row and its entry. Rows of last time go.
function Widgets.Fill(list, entries, path, show)
    local transform = list.transform
    Native.QEND.CommonTools.HideChild(transform)
    Native.QEND.CommonTools.CleanUpChild(transform)
    local layout = list:GetComponent(engine.Layout)
    local height, gap = 0, layout.spacing.y
    for number, entry in ipairs(entries) do
        local row = Native.QEND.CommonTools.AddSubChild(list, path)
        row.name = tostring(number)
        show(row, entry)
        height = height + row.transform.size.y + gap
    end
    transform.sizeDelta = {x = transform.sizeDelta.x, y = height}
    layout:Arrange()  -- of a panel that opens, the first frame would show them all in one place
end

-- The list of a Common/ListWindow: `show` gets an entry and its line, and gives its name, its note, what a touch does, if
-- anything, and whether it is the chosen one.
function Widgets.Lines(list, entries, show)
    Widgets.Fill(list, entries, "UI/Prefabs/Day/ListRow", function(line, entry)
        local name, note, touch, chosen = show(entry, line)
        Widgets.SetLine(line, name, note)
        Widgets.Part(line, "Chosen"):SetActive(chosen == true)
        if touch then Widgets.OnClick(line, touch) end
    end)
end

-- Lays a list of the kinds in `Lui` out for so many cells: from its top, or so that what is in view stays where it is. That
-- may have moved down by so many rows.
function Widgets.Lay(grid, count, toTop, moved)
    local content = Widgets.Part(grid, "container").transform
    local place = grid:getContentOffset().y + content.size.y
    grid.cellsCount = count
    grid:reloadData(toTop)
    if toTop then return end
    grid:setContentOffset({x = 0, y = place - content.size.y + (moved or 0) * (grid.cellsSize.y + grid.spacing.y)})
end

-- The line of buttons of a Common/ListWindow: each entry has its text and what a touch does, nothing for one that can't be
-- touched now. The buttons stay: a finger may be on its way to one.
local offered = setmetatable({}, {__mode = "k"})  -- the entries of each line

function Widgets.Buttons(line, entries)
    offered[line] = entries
    for number = line.transform.childCount + 1, #entries do
        local button = Native.QEND.CommonTools.AddSubChild(line, "UI/Prefabs/Day/ListButton")
        button.name = tostring(number)
        Widgets.OnClick(button, function() offered[line][number][2]() end)
    end
    for number, button in ipairs(line:Children()) do
        local entry = entries[number]
        button:SetActive(entry ~= nil)
        if entry then
            Widgets.SetText(button, entry[1], "Label")
            button:GetComponent(engine.Button).enabled = entry[2] ~= nil
            Widgets.Part(button, "Label"):GetComponent(engine.Text).color = Widgets.Colour(entry[2] and "EEF3F7" or "8796A3")
        end
    end
end

-- Shows in a Common/ScrollMark how far from its lower end a view is scrolled (0 to 1), if there is more than one sees.
function Widgets.MarkShare(mark, share, view, content)
    mark:SetActive(content.transform.size.y > view.transform.size.y + 1)
    local thumb = mark.transform:Find("Thumb")
    local way = mark.transform.size.y - thumb.size.y
    thumb.anchoredPosition = {x = 0, y = (math.max(0, math.min(share, 1)) - 1) * way}
end

-- The same for a list of the kinds in `Lui`.
function Widgets.MarkScroll(list, mark)
    list.onScrollingHandler = function(share) Widgets.MarkShare(mark, share, list.gameObject, list.containerObj) end
end

-- Shows what Lua/Settings offers for one of its settings, and takes what the player touches.
function Widgets.Choose(holder, setting)
    local chosen = setting.Get()
    Widgets.Fill(holder, setting.choices, "UI/Prefabs/Common/Choice", function(button, choice)
        Widgets.SetText(button, Native.QEND.MyLoc.Get(choice[2]), "Label")
        Widgets.Part(button, "Chosen"):SetActive(choice[1] == chosen)
        Widgets.OnClick(button, function()
            setting.Set(choice[1])
            Widgets.Choose(holder, setting)
        end)
    end)
end

-- Calls `call` after so many seconds, unless the object ends before or somebody cancels what comes back.
function Widgets.After(object, seconds, call)
    local wait = engine.Tweens.Number(object, function() return 0 end, function() end, 1, seconds)
    wait:OnEnd(call)
    return wait
end

-- A function that does `call` at once, and then once in a quarter of a second at most, however often it is asked.
function Widgets.Calmly(object, call)
    local rests, asked = false, false
    local function Go()
        if rests then
            asked = true
            return
        end
        rests, asked = true, false
        Widgets.After(object, 0.25, function()
            rests = false
            if asked then Go() end
        end)
        call()
    end
    return Go
end

-- A panel's `Update` that does `call` once a second while the panel shows: for what counts down.
function Widgets.EachSecond(panel, call)
    local shown
    return function()
        local now = Native.QEND.UiUtil.GetNowTimeStamp()
        if not panel.IsShown or now == shown then return end
        shown = now
        call()
    end
end

-- What was typed into the field, without blanks around it.
function Widgets.Typed(field)
    return field:GetComponent(engine.InputField).text:match("^%s*(.-)%s*$")
end

-- A field whose words come back when the server hasn't got them or refuses them.
Widgets.Sent, Widgets.WritesFor, Widgets.GiveBack = SentWords.Sent, SentWords.WritesFor, SentWords.GiveBack

-- What a script hears for a while, a function for each event. Gives two functions: one begins to listen, the other ends it. For a
-- panel, which listens while it shows, these are
--     OnRegisterEvent, OnRemoveEvent = Widgets.Listen {[GameEvent.GE_LOGIN_MSG] = OnLogin}
function Widgets.Listen(listeners)
    local events = Native.QEND.CoreEntry.gEventMgr
    return function()
        for event, listener in pairs(listeners) do events:AddListener(event, listener, false) end
    end, function()
        if not IsAlive(events) then return end  -- the game ends
        for event, listener in pairs(listeners) do events:RemoveListener(event, listener) end
    end
end

return Widgets
