-- The quest book. A chapter is a map; its quests show when it is touched.
local Items = require "Lua/UI/Items"
local Quests = require "Lua/Model/Quests"
local Widgets = require "Lua/UI/Widgets"
local engine, QEND = Native.engine, Native.QEND
local MyLoc = QEND.MyLoc

local chosen  -- the id of a quest
local rows = {}  -- of the quests, by their ids

local function RewardOf(reward)
    local parts = {}
    if reward.item then table.insert(parts, Items.Link(reward.item) .. (reward.items and " x" .. reward.items or "")) end
    table.insert(parts, MyLoc.Format("UI.Quest.Pay", reward.gold, reward.experience))
    return MyLoc.Get("UI.Quest.Reward") .. "\n" .. table.concat(parts, "   ")
end

local function StateOf(id)
    if Quests.IsDone(id) then return MyLoc.Get("UI.Quest.Done") end
    if Quests.list[id] then return Quests.Goal(id) end
    return MyLoc.Get(Quests.IsPast(id) and "UI.Quest.Past" or "UI.Quest.Later")
end

local function ShowPage()
    for id, row in pairs(rows) do
        row.transform:Find("Chosen").gameObject:SetActive(id == chosen)
        Widgets.SetText(row, Quests.Title(id), "Name")
        -- What he is at stands out from what he has done and what comes later.
        row.transform:Find("Name").gameObject:GetComponent(engine.Text).color =
            Widgets.Colour(Quests.list[id] and "FFFFFF" or "8796A3")
    end
    Widgets.SetText(Title, Quests.Title(chosen))
    Words:GetComponent(QEND.RichText).text = MyLoc.Get("UI.Quest.Text." .. chosen)
    Widgets.SetText(State, StateOf(chosen))
    Reward:GetComponent(QEND.RichText).text = RewardOf(t_quest[chosen].reward)
    Go:SetActive(Quests.list[chosen] ~= nil)
    Widgets.SetText(Go, MyLoc.Get(Quests.IsDone(chosen) and "UI.Quest.Collect" or "UI.Quest.Go"), "Label")
end

local chapters = {}  -- the objects, by the ids of their maps

local function WriteBook()
    local order, ids = {}, {}
    for id in pairs(t_quest) do table.insert(ids, id) end
    table.sort(ids)
    for _, id in ipairs(ids) do
        local map = t_quest[id].place.map
        if not order[map] then
            order[map] = {}
            table.insert(order, map)
        end
        table.insert(order[map], id)
    end
    for _, map in ipairs(order) do
        local chapter = QEND.CommonTools.AddSubChild(Chapters, "UI/Prefabs/Quest/Chapter")
        chapter.name = tostring(map)
        chapters[map] = chapter
        for _, id in ipairs(order[map]) do
            local row = QEND.CommonTools.AddSubChild(chapter.transform:Find("Quests").gameObject, "UI/Prefabs/Common/Row")
            row.name = tostring(id)
            row.transform.sizeDelta = {x = 288, y = 44}
            rows[id] = row
            Widgets.OnClick(row, function()
                chosen = id
                ShowPage()
            end)
        end
    end
    QEND.CommonTools.SetLayer(Chapters, Book.layer)
    return order
end

local function ShowBook()
    for map, chapter in pairs(chapters) do Widgets.SetText(chapter, t_map[map].name, "Name") end
    ShowPage()
end

OnLanguage = ShowBook

local order

-- At what the player is at.
local function Open()
    chosen = next(Quests.list) or chosen or 1
    ShowBook()
    for index, map in ipairs(order) do
        local item = chapters[map]:GetComponent(QEND.TreeViewItem)
        if map == t_quest[chosen].place.map and not item.IsExpanding then
            Book:GetComponent(QEND.TreeView):OpenIndex(index - 1)
        end
    end
end

OnRegisterEvent, OnRemoveEvent = Widgets.Listen {
    [QEND.GameEvent.GE_CC_TaskUpdate] = function(_, parameter)
        if parameter.intParameter == Quests.added then Open() else ShowPage() end
    end,
}

function Awake()
    order = WriteBook()
    for _, text in ipairs {Words, Reward} do text:GetComponent(QEND.RichText).OnHrefClick:Add(Common.FollowLink) end
    Widgets.OnClick(Go, function()
        if not Quests.IsDone(chosen) then self:Close() end
        Quests.Follow(chosen)
    end)
end

OnShow = Open

function OnCancel() self:Close() end
