-- The quest book: the story, side quests, and the day's quests. A touch of a chapter shows its quests.
local Clicks = require "Lua/UI/Clicks"
local Items = require "Lua/UI/Items"
local Quests = require "Lua/Model/Quests"
local Widgets = require "Lua/UI/Widgets"
local engine, QEND = Native.engine, Native.QEND
local MyLoc = QEND.MyLoc

local chosen  -- the id of a quest
local rows = {}  -- the row of each quest, by its id
local books = {t_quest, t_questlevel, t_dailyquest}
local chapters = {}

local function StateOf(id)
    if Quests.IsDone(id) then return MyLoc.Get("UI.Quest.Done") end
    if Quests.State(id) then return Quests.GoalText(id) end
    if Quests.IsPast(id) then return MyLoc.Get("UI.Quest.Past") end
    local level = Quests.Row(id).level or 1
    return level > QEND.PlayerData.Instance.BaseAttr.Level and MyLoc.Format("UI.Bag.Needs", level) or MyLoc.Get("UI.Quest.Later")
end

local function ShowPage()
    -- In a world without quests the book is empty.
    for _, part in ipairs {Book, Page} do part:SetActive(chosen ~= nil) end
    if not chosen then return end
    for id, row in pairs(rows) do
        Widgets.Part(row, "Chosen"):SetActive(id == chosen)
        Widgets.SetText(row, Quests.Title(id), "Name")
        -- Quests that he has now stand out from those that he has done and those that come later.
        Widgets.Part(row, "Name"):GetComponent(engine.Text).color =
            Widgets.Colour(Quests.State(id) and "FFFFFF" or Quests.IsPast(id) and "6FA37A" or "8796A3")
    end
    Widgets.SetText(Title, Quests.Title(chosen))
    Words:GetComponent(QEND.RichText).text = MyLoc.Get("UI.Quest.Text." .. chosen)
    Widgets.SetText(State, StateOf(chosen))
    Reward:GetComponent(QEND.RichText).text =
        MyLoc.Get("UI.Quest.Reward") .. "\n" .. Items.RewardText(Items.RewardForLevel(Quests.Row(chosen).reward), true)
    local state = Quests.State(chosen)
    Go:SetActive(state ~= nil)
    GiveUp:SetActive(state ~= nil and state ~= Quests.offered)
    local next = state == Quests.offered and "Take" or state == Quests.done and "Collect" or "Go"
    Widgets.SetText(Go, MyLoc.Get("UI.Quest." .. next), "Label")
    Clicks.SetMeaning(Go, chosen .. next)
    Clicks.SetMeaning(GiveUp, chosen)
end

local function WriteBook()
    for number, book in ipairs(books) do
        local chapter = QEND.CommonTools.AddSubChild(Chapters, "UI/Prefabs/Quest/Chapter")
        chapter.name = tostring(number)
        chapters[number] = chapter
        local ids = {}
        for id in pairs(book) do table.insert(ids, id) end
        table.sort(ids)
        for _, id in ipairs(ids) do
            local row = QEND.CommonTools.AddSubChild(Widgets.Part(chapter, "Quests"), "UI/Prefabs/Common/Row")
            row.name = tostring(id)
            row.transform.sizeDelta = {x = 288, y = 44}
            rows[id] = row
            chosen = chosen or id
            Widgets.OnClick(row, function()
                chosen = id
                ShowPage()
            end)
        end
    end
end

local function ShowBook()
    for number, chapter in ipairs(chapters) do Widgets.SetText(chapter, MyLoc.Get("UI.Quest.Book." .. number), "Name") end
    ShowPage()
end

OnLanguage = ShowBook

-- Opens the book at the first quest that the player has now.
local function Open()
    chosen = Quests.All()[1] or chosen
    ShowBook()
    for number, chapter in ipairs(chapters) do
        local item = chapter:GetComponent(QEND.TreeViewItem)
        if books[number][chosen] and not item.IsExpanding then Book:GetComponent(QEND.TreeView):OpenIndex(number - 1) end
    end
end

OnRegisterEvent, OnRemoveEvent = Widgets.ListenFunctions {
    [QEND.GameEvent.GE_CC_TaskUpdate] = function(_, parameter)
        -- The page that he reads stays, unless that quest is over.
        if parameter.intParameter == QEND.TaskMgr.TaskEnum.add and not Quests.State(chosen) then Open() else ShowPage() end
    end,
    [QEND.GameEvent.GE_PLAYER_LV] = ShowPage,
}

function Awake()
    WriteBook()
    for _, text in ipairs {Words, Reward} do text:GetComponent(QEND.RichText).OnHrefClick:Add(Common.FollowLink) end
    Widgets.OnClick(Go, function()
        self:Close()
        Quests.DoAutomatically(chosen)
    end)
    Widgets.OnClick(GiveUp, function() QEND.TaskMgr.Instance:Send_CS_GiveUpQuest(chosen) end)
end

OnShow = Open
