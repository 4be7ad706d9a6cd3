-- The panel for everybody whom the player knows. Each tab is a script with
--  title, emptyText  the keys of its name, and of the text in an empty list
--  heading()  returns the heading above the text about all of them; default: `title`. Optional
--  List()  returns the entries: {id, name, note} each; a `mark` stands before the name. The one with `isTab` stands for
--   all of them: the player returns to it from another entry
--  About(entry)  returns the text about an entry; without an entry about all of them
--  Actions(entry)  returns the buttons: {"key of its text", function, what goes into the text} each. With `text`, the
--   button shows that instead. One with a `page`, which is the key of its name, has a line of its own there;
--   Lua/UI/People/ActionLines.lua describes its other fields
--  field  what the player can type: functions for the keys of hint and button, and `call`, which gets the text
--   and returns whether it was sent; `isFor`, if there is one, returns whether the player may type, and `price` the gold
--   that it costs, or nil. Optional
--  events  after which the tab looks different
--  HasNews()  returns whether something there waits for the player. Optional
--  RequestData()  asks the server for what is new
--  RequestNearby()  asks the server again who is around. Optional
--  asksEachSecond  whether that is done each second, since no event tells of some changes. Optional
local ActionLines = require "Lua/UI/People/ActionLines"
local Clicks = require "Lua/UI/Clicks"
local Widgets = require "Lua/UI/Widgets"
local engine, QEND = Native.engine, Native.QEND
local GameEvent, MyLoc = QEND.GameEvent, QEND.MyLoc

local tabs = require "Lua/UI/People/Tabs"
local buttonCount = 13  -- how many buttons there are

local list = List:GetComponent(Native.Lui.LGridView)
local tab = tabs[1]
local entries, actions = {}, {}
local chosenId  -- the id of the chosen entry, or nil
local hasSearched = false  -- whether the player has searched for somebody by his name, and has chosen nobody since

local function ChosenEntry()
    for _, entry in ipairs(entries) do
        if entry.id == chosenId and not entry.isTab then return entry end
    end
end

local lines  -- shows the actions of a tab that has pages for them

local view = About:GetComponent(engine.ScrollView)
local function MarkAbout() Widgets.ShowScrollMark(AboutMark, view.verticalPosition, About, Words) end

local shownEntry  -- the id of the entry that the text is about, or the tab
local function ShowText(text, entryId)
    local words = Words:GetComponent(QEND.RichText)
    words.text = text
    Words.transform.sizeDelta = {x = 0, y = words.preferredHeight}
    if entryId ~= shownEntry then view.verticalPosition = 1 end
    shownEntry = entryId
    MarkAbout()
end

local function ShowAbout()
    local entry = ChosenEntry()
    actions = tab.Actions(entry)
    lines:Show(actions)
    Widgets.SetText(Title, entry and entry.name or tab.heading and tab.heading() or MyLoc.Get(tab.title))
    ShowText(tab.About(entry), entry and entry.id or tab)
    for index = 1, buttonCount do
        local button, action = Buttons.transform:Find(tostring(index)).gameObject, actions[index]
        local isShown = action ~= nil and lines:IsOnPage(action)
        button:SetActive(isShown)
        if action then ActionLines.ShowButton(button, action.text or MyLoc.Format(action[1], action[3] or ""), action) end
        -- A hidden button has no meaning: when it appears, a finger may be on its way to the one that was there.
        local state = isShown and (action.isDone and " done " or action.price and " paid ") or ""
        Clicks.SetMeaning(button, isShown and action[1] .. state .. (entry and entry.id or "") or nil)
    end
end

local function FillRow(index, row)
    local entry = entries[index + 1]
    row.name = tostring(index + 1)
    if not entry then return end
    Widgets.SetLine(row, (entry.mark or "") .. entry.name, entry.note or "")
    local chosen = ChosenEntry()
    Widgets.Part(row, "Chosen"):SetActive(entry == chosen or entry.isTab == true and not chosen)
    Widgets.OnCellClick(row, row, function(number)
        local touched = entries[number]
        chosenId, hasSearched = touched and touched.id, false
        for _, cell in ipairs(list:getCells()) do FillRow(cell.idx, cell.node) end
        ShowAbout()
    end)
end

-- Returns by how many rows the entries in view have moved down: the first one that is still there tells. Without such
-- an entry returns nil. `oldEntries` are those from before the change.
local function RowsMoved(oldEntries)
    for _, cell in ipairs(list:getCells()) do
        for index, entry in ipairs(entries) do
            if entry.id == oldEntries[cell.idx + 1].id then return index - cell.idx - 1 end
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
        Widgets.ShowPrice(Go, field.price and field.price() or nil)
    end
    local hintBefore = fieldHint
    fieldHint = field and field.hint()
    if fieldHint == hintBefore then return end
    Field:GetComponent(engine.InputField).text = ""
    Widgets.SetFieldPurpose("UIPeople", fieldHint)
end

-- Shows the tab. If the number of entries has changed the list is laid out anew, else only the rows in view are filled.
local function Show(toTop)
    local oldEntries = entries
    entries = tab.List()
    Nobody:SetActive(#entries == 0)
    Widgets.SetText(Nobody, MyLoc.Get(tab.emptyText))
    if toTop or #entries ~= #oldEntries then
        Widgets.LayOutGrid(list, #entries, toTop or false, not toTop and RowsMoved(oldEntries))
    else
        for _, cell in ipairs(list:getCells()) do FillRow(cell.idx, cell.node) end
    end
    ShowField()
    ShowAbout()
    for index, toggle in ipairs(Tabs:Children()) do
        Widgets.Part(toggle, "News"):SetActive(tabs[index].HasNews ~= nil and tabs[index].HasNews())
    end
end

local isStale = false

local listeners = {}
for _, eachTab in ipairs(tabs) do
    for _, event in ipairs(eachTab.events) do listeners[event] = function() isStale = true end end
end
-- The lists of players around may have changed after these events: somebody has come or gone, has left the team, or has
-- another relation to the player.
local RequestNearbySoon = Widgets.Throttle(List, function()
    if self.IsShown and tab.RequestNearby then tab.RequestNearby() end
end)
for _, event in ipairs {
    GameEvent.GE_OTHERPLAYER_LOAD_OVER, GameEvent.GE_OTHERPLAYER_LEAVE, GameEvent.GE_TEAM_INFO, GameEvent.GE_TEAM_EXIT,
    GameEvent.GE_FRIEND_REMOVE_RELATION,
} do
    listeners[event] = function()
        isStale = true
        RequestNearbySoon()
    end
end
-- The player who was searched is chosen at once: he may have been in the list all the time.
listeners[GameEvent.GE_FRIEND_FIND] = function()
    if hasSearched then chosenId, hasSearched = QEND.FriendData.Instance.FindRole.ID, false end
    isStale = true
end
OnRegisterEvent, OnRemoveEvent = Widgets.ListenFunctions(listeners)

local RequestNearbyEachSecond = Widgets.EachSecond(self, function()
    if tab.asksEachSecond then RequestNearbySoon() end
end)

-- However many events come in a frame, the panel is shown once.
function Update()
    RequestNearbyEachSecond()
    if not isStale or not self.IsShown then return end
    isStale = false
    Show()
end

local function SwitchTab(number)
    tab = tabs[number]
    chosenId, hasSearched = nil, false
    lines:Reset()
    tab.RequestData()
    Show(true)
end

-- Opens a tab at one of its entries. Other scripts call this after they have opened the panel.
function OpenAt(number, id)
    for index, toggle in ipairs(Tabs:Children()) do toggle:GetComponent(engine.Toggle).isOn = index == number end
    if tab ~= tabs[number] then SwitchTab(number) end
    chosenId, hasSearched = id, false
    Show()
end

function Awake()
    list:SetCellHandle(FillRow)
    Widgets.AttachScrollMark(list, Mark)
    view.onChange:Add(MarkAbout)
    local numbers = {}
    for index = 1, buttonCount do numbers[index] = index end
    lines = ActionLines.New({Box = Box, Mark = AboutMark, Pages = Pages, Lines = Lines, Buttons = Buttons}, ShowAbout)
    Widgets.Fill(Buttons, numbers, "UI/Prefabs/People/ActionButton", function(button, index)
        Widgets.OnClick(button, function()
            if actions[index] then actions[index][2]() end
            isStale = true
        end)
    end)
    for _, toggle in ipairs(Tabs:Children()) do
        toggle:GetComponent(QEND.ToggleText).action = function(number, isOn)
            if isOn and self.IsShown then Clicks.CallWithActiveButton(toggle, function() SwitchTab(number) end) end
        end
    end
    local function Send()
        local text = Widgets.TypedText(Field)
        if text == "" and fieldHint then Common.ShowTips(MyLoc.Get(fieldHint)) end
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
