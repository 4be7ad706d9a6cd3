-- The panel for everybody whom the player knows. Each tab is a script with
--  title, nobody  the keys of its name, and of the text in an empty list
--  heading()  returns the heading above the text about all of them; default: `title`. Optional
--  List()  returns the entries: {id, name, note} each; a `mark` stands before the name
--  About(entry)  returns the text about an entry; without an entry about all of them
--  Actions(entry)  returns the buttons: {"key of its text", function, what goes into the text} each
--  field  what the player can type: functions for the keys of hint and button, and `call`, which gets the text
--   and returns whether it was sent; `isFor`, if there is one, returns whether the player may type. Optional
--  events  after which the tab looks different
--  HasNews()  returns whether something there waits for the player. Optional
--  RequestData()  asks the server for what is new
--  RequestNearby()  asks the server again who is around. Optional
local Clicks = require "Lua/UI/Clicks"
local Widgets = require "Lua/UI/Widgets"
local engine, QEND = Native.engine, Native.QEND
local GameEvent, MyLoc = QEND.GameEvent, QEND.MyLoc

local tabs = require "Lua/UI/People/Tabs"
local buttonCount = 12  -- how many buttons there are

local list = List:GetComponent(Native.Lui.LGridView)
local tab = tabs[1]
local entries, actions = {}, {}
local chosen  -- the id of the chosen entry, or nil
local hasSearched = false  -- whether the player has searched for somebody by his name, and has chosen nobody since

local function ChosenEntry()
    for _, entry in ipairs(entries) do
        if entry.id == chosen then return entry end
    end
end

local view = About:GetComponent(engine.ScrollView)
local function MarkAbout() Widgets.ShowScrollMark(AboutMark, view.verticalPosition, About, Words) end

local shownEntry  -- the id of the entry that the text is about, or the tab
local function ShowText(text, about)
    local words = Words:GetComponent(QEND.RichText)
    words.text = text
    Words.transform.sizeDelta = {x = 0, y = words.preferredHeight}
    if about ~= shownEntry then view.verticalPosition = 1 end
    shownEntry = about
    MarkAbout()
end

local function ShowAbout()
    local entry = ChosenEntry()
    Widgets.SetText(Title, entry and entry.name or tab.heading and tab.heading() or MyLoc.Get(tab.title))
    ShowText(tab.About(entry), entry and entry.id or tab)
    actions = tab.Actions(entry)
    for place = 1, buttonCount do
        local button, action = Buttons.transform:Find(tostring(place)).gameObject, actions[place]
        button:SetActive(action ~= nil)
        if action then Widgets.SetText(button, MyLoc.Format(action[1], action[3] or ""), "Label") end
        Clicks.SetMeaning(button, action and action[1] .. (entry and entry.id or ""))
    end
end

local function FillRow(index, row)
    local entry = entries[index + 1]
    row.name = tostring(index + 1)
    if not entry then return end
    Widgets.SetLine(row, (entry.mark or "") .. entry.name, entry.note or "")
    Widgets.Part(row, "Chosen"):SetActive(entry.id == chosen)
    Widgets.OnCellClick(row, row, function(number)
        local touched = entries[number]
        chosen, hasSearched = touched and touched.id, false
        for _, cell in ipairs(list:getCells()) do FillRow(cell.idx, cell.node) end
        ShowAbout()
    end)
end

-- Returns by how many rows the entries in view have moved down: the first one that is still there tells. Without such
-- an entry returns nil. `before` are the old entries.
local function RowsMoved(before)
    for _, cell in ipairs(list:getCells()) do
        for place, entry in ipairs(entries) do
            if entry.id == before[cell.idx + 1].id then return place - cell.idx - 1 end
        end
    end
end

local fieldHint  -- the key of the field's hint, which tells what the player types there

-- Shows the field for this tab. The field is emptied when it is for something else than before.
local function ShowField()
    local field = tab.field
    if field and field.isFor and not field.isFor() then field = nil end
    Field:SetActive(field ~= nil)
    Go:SetActive(field ~= nil)
    if field then
        Widgets.SetText(Field, MyLoc.Get(field.hint()), "Hint")
        Widgets.SetText(Go, MyLoc.Get(field.button()), "Label")
    end
    local before = fieldHint
    fieldHint = field and field.hint()
    if fieldHint == before then return end
    Field:GetComponent(engine.InputField).text = ""
    Widgets.SetFieldPurpose("UIPeople", fieldHint)
end

-- Shows the tab. If the number of entries has changed the list is laid out anew, else only the rows in view are filled.
local function Show(toTop)
    local before = entries
    entries = tab.List()
    Nobody:SetActive(#entries == 0)
    Widgets.SetText(Nobody, MyLoc.Get(tab.emptyText))
    if toTop or #entries ~= #before then
        Widgets.LayOutGrid(list, #entries, toTop or false, not toTop and RowsMoved(before))
    else
        for _, cell in ipairs(list:getCells()) do FillRow(cell.idx, cell.node) end
    end
    ShowField()
    ShowAbout()
    for place, toggle in ipairs(Tabs:Children()) do
        Widgets.Part(toggle, "News"):SetActive(tabs[place].HasNews ~= nil and tabs[place].HasNews())
    end
end

-- However many events come in a frame, the panel is shown once.
local stale = false

function Update()
    if not stale or not self.IsShown then return end
    stale = false
    Show()
end

local listeners = {}
for _, one in ipairs(tabs) do
    for _, event in ipairs(one.events) do listeners[event] = function() stale = true end end
end
-- The lists of players around may have changed after these events: somebody has come or gone, has left the team, or has
-- another relation to the player.
local LookAround = Widgets.Throttle(List, function()
    if self.IsShown and tab.RequestNearby then tab.RequestNearby() end
end)
for _, event in ipairs {
    GameEvent.GE_OTHERPLAYER_LOAD_OVER, GameEvent.GE_OTHERPLAYER_LEAVE, GameEvent.GE_TEAM_INFO, GameEvent.GE_TEAM_EXIT,
    GameEvent.GE_FRIEND_REMOVE_RELATION,
} do
    listeners[event] = function()
        stale = true
        LookAround()
    end
end
-- The player who was searched is chosen at once: he may have been in the list all the time.
listeners[GameEvent.GE_FRIEND_FIND] = function()
    if hasSearched then chosen, hasSearched = QEND.FriendData.Instance.FindRole.ID, false end
    stale = true
end
OnRegisterEvent, OnRemoveEvent = Widgets.ListenFunctions(listeners)

local function SwitchTab(number)
    tab = tabs[number]
    chosen, hasSearched = nil, false
    tab.RequestData()
    Show(true)
end

-- Opens a tab at one of its entries. Other scripts call this after they have opened the panel.
function OpenAt(number, id)
    for place, toggle in ipairs(Tabs:Children()) do toggle:GetComponent(engine.Toggle).isOn = place == number end
    if tab ~= tabs[number] then SwitchTab(number) end
    chosen, hasSearched = id, false
    Show()
end

function Awake()
    list:SetCellHandle(FillRow)
    Widgets.AttachScrollMark(list, Mark)
    view.onChange:Add(MarkAbout)
    local numbers = {}
    for place = 1, buttonCount do numbers[place] = place end
    Widgets.Fill(Buttons, numbers, "UI/Prefabs/Common/ButtonPlain", function(button, place)
        Widgets.Part(button, "Label"):GetComponent(engine.Text).fontSize = 17
        Widgets.OnClick(button, function()
            if actions[place] then actions[place][2]() end
            stale = true
        end)
    end)
    for _, toggle in ipairs(Tabs:Children()) do
        toggle:GetComponent(QEND.ToggleText).action = function(number, isOn)
            if isOn and self.IsShown then Clicks.CallFor(toggle, function() SwitchTab(number) end) end
        end
    end
    local function Send()
        local text = Widgets.TypedText(Field)
        if text == "" or not tab.field or not tab.field.call(text) then return end
        hasSearched = tab == tabs[1]
        Widgets.ClearSent(Field, "UIPeople")
    end
    Widgets.OnClick(Go, Send)
    QEND.UIEventListener.Get(Field).onSubmit = Send
end

function OnShow()
    tab.RequestData()
    Show(true)
end

function OnLanguage() Show() end
