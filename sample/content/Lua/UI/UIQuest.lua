-- The quest book: the story, side quests, and the day's quests. A touch of a chapter shows its quests.
local Clicks = require "Lua/UI/Clicks"
local Items = require "Lua/UI/Items"
local Quests = require "Lua/Model/Quests"
local Widgets = require "Lua/UI/Widgets"
local engine, QEND = Native.engine, Native.QEND
local MyLoc = QEND.MyLoc

local chosenId  -- the id of a quest
local rows = {}  -- the row of each quest, by its id
local questTables = {t_quest, t_questlevel, t_dailyquest}
local chapters = {}

local function StateText(id)
    if Quests.IsGoalReached(id) then return MyLoc.Get("UI.Quest.Done") end
    if Quests.State(id) then return Quests.GoalText(id) end
    if Quests.IsFinished(id) then return MyLoc.Get("UI.Quest.Past") end
    local level = Quests.Row(id).level or 1
    return level > QEND.PlayerData.Instance.BaseAttr.Level and MyLoc.Format("UI.Bag.Needs", level) or MyLoc.Get("UI.Quest.Later")
end

local function ShowPage()
    -- In a world without quests the book is empty.
    for _, part in ipairs {Book, Page} do part:SetActive(chosenId ~= nil) end
    if not chosenId then return end
    for id, row in pairs(rows) do
        Widgets.Part(row, "Chosen"):SetActive(id == chosenId)
        Widgets.SetText(row, Quests.Title(id), "Name")
        -- Quests that he has now stand out from those that he has done and those that come later.
        Widgets.Part(row, "Name"):GetComponent(engine.Text).color =
            Widgets.Colour(Quests.State(id) and "FFFFFF" or Quests.IsFinished(id) and "6FA37A" or "8796A3")
    end
    Widgets.SetText(Title, Quests.Title(chosenId))
    Words:GetComponent(QEND.RichText).text = MyLoc.Get("UI.Quest.Text." .. chosenId)
    Widgets.SetText(State, StateText(chosenId))
    Reward:GetComponent(QEND.RichText).text =
        MyLoc.Get("UI.Quest.Reward") .. "\n" .. Items.RewardText(Items.RewardForLevel(Quests.Row(chosenId).reward), true)
    local state = Quests.State(chosenId)
    Go:SetActive(state ~= nil)
    GiveUp:SetActive(state ~= nil and state ~= Quests.offered)
    local action = state == Quests.offered and "Take" or state == Quests.done and "Collect" or "Go"
    Widgets.SetText(Go, MyLoc.Get("UI.Quest." .. action), "Label")
    Clicks.SetMeaning(Go, chosenId .. action)
    Clicks.SetMeaning(GiveUp, chosenId)
end

local function MakeChapters()
    for number, questTable in ipairs(questTables) do
        local chapter = QEND.CommonTools.AddSubChild(Chapters, "UI/Prefabs/Quest/Chapter")
        chapter.name = tostring(number)
        chapters[number] = chapter
        local ids = {}
        for id in pairs(questTable) do table.insert(ids, id) end
        table.sort(ids)
        for _, id in ipairs(ids) do
            local row = QEND.CommonTools.AddSubChild(Widgets.Part(chapter, "Quests"), "UI/Prefabs/Common/Row")
            row.name = tostring(id)
            row.transform.sizeDelta = {x = 288, y = 44}
            rows[id] = row
            chosenId = chosenId or id
            Widgets.OnClick(row, function()
                chosenId = id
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
local function OpenAtCurrentQuest()
    chosenId = Quests.All()[1] or chosenId
    ShowBook()
    for number, chapter in ipairs(chapters) do
        local item = chapter:GetComponent(QEND.TreeViewItem)
        if questTables[number][chosenId] and not item.IsExpanding then Book:GetComponent(QEND.TreeView):OpenIndex(number - 1) end
    end
end

OnRegisterEvent, OnRemoveEvent = Widgets.ListenFunctions {
    [QEND.GameEvent.GE_CC_TaskUpdate] = function(_, parameter)
        -- The page that he reads stays, unless that quest is over.
        if parameter.intParameter == QEND.TaskMgr.TaskEnum.add and not Quests.State(chosenId) then OpenAtCurrentQuest() else ShowPage() end
    end,
    [QEND.GameEvent.GE_PLAYER_LV] = ShowPage,
}

function Awake()
    MakeChapters()
    for _, text in ipairs {Words, Reward} do text:GetComponent(QEND.RichText).OnHrefClick:Add(Common.FollowLink) end
    Widgets.OnClick(Go, function()
        self:Close()
        Quests.DoAutomatically(chosenId)
    end)
    Widgets.OnClick(GiveUp, function() QEND.TaskMgr.Instance:Send_CS_GiveUpQuest(chosenId) end)
end

OnShow = OpenAtCurrentQuest
