-- The player's bag. It shows what the server has told; a button asks, and the answer changes the slots.
local Chat = require "Lua/Model/Chat"
local Items = require "Lua/UI/Items"
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local GameEvent, MyLoc = QEND.GameEvent, QEND.MyLoc

local bags = QEND.PlayerData.Instance.BagData
local common, worn = 0, 1  -- bags
local heals, weapon, clothes = 2, 1, 5  -- kinds of items: the column "main"

local grid = Grid:GetComponent(Native.Lui.LGridView)
local chosen  -- the number of a slot

local function Part(slot, name) return slot.transform:Find(name).gameObject end

local function ShowSlot(slot, item) Items.Show(slot, item and item.ID, item and item.Count) end

local function ShowDetails()
    local item = chosen and bags:GetItemInfo(common, chosen)
    Details:SetActive(item ~= nil)
    Empty:SetActive(item == nil)
    if not item then return end
    local row = Items.Row(item.ID)
    ShowSlot(Part(Details, "Picture"), item)
    Widgets.SetText(Details, row.name, "Name")
    Widgets.SetText(Details, Items.About(item.ID), "Tip")
    Use:SetActive(row.main == heals or row.main == weapon or row.main == clothes)
    Widgets.SetText(Use, MyLoc.Get(row.main == heals and "UI.Bag.Use" or "UI.Bag.Wear"), "Label")
    Split:SetActive(item.Count > 1)
end

local heard = setmetatable({}, {__mode = "k"})  -- the slots whose touches are heard: they are used again and again

local function FillSlot(pos, slot)
    slot.name = tostring(pos + 1)
    ShowSlot(slot, bags:GetItemInfo(common, pos))
    Part(slot, "Chosen"):SetActive(pos == chosen)
    if heard[slot] then return end
    heard[slot] = true
    Widgets.OnClick(slot, function()
        chosen = tonumber(slot.name) - 1
        ShowAll()
    end)
end

local function ShowRoom()
    local bag = bags:GetBagInfo(common)
    Widgets.SetText(Room, MyLoc.Format("UI.Bag.Room", bag.Size - bag:GetEmptyNumber(), bag.Size))
end

-- What is in view; the others are filled when they scroll in.
function ShowAll()
    for _, cell in ipairs(grid:getCells()) do FillSlot(cell.idx, cell.node) end
    ShowDetails()
    ShowRoom()
end

local function Lay(toTop)
    grid.cellsCount = bags:GetBagInfo(common).Size
    grid:reloadData(toTop)
    ShowDetails()
    ShowRoom()
end

local function Changed(_, parameter)
    if parameter.intParameter == common then ShowAll() end
end

OnRegisterEvent, OnRemoveEvent = Widgets.Listen {
    [GameEvent.GE_BAG_INFO] = function(_, parameter)
        if parameter.intParameter == common then Lay(true) end
    end,
    [GameEvent.GE_BAG_SIZE] = function() Lay(false) end,
    [GameEvent.GE_BAG_ITEM_ADD] = Changed,
    [GameEvent.GE_BAG_ITEM_DEL] = Changed,
    [GameEvent.GE_BAG_ITEM_UPDATE] = Changed,
    [GameEvent.GE_CC_BAGCHANGEOVER] = ShowAll,
}

OnLanguage = ShowAll

function Awake()
    grid:SetCellHandle(FillSlot)
    Widgets.OnClick(Close, function() self:Close() end)
    Widgets.OnClick(Sort, function() bags:SendPackItemRequest(common) end)
    Widgets.OnClick(More, function() bags:SendExpandBagRequest(common, bags:GetBagInfo(common).Size + 6, 1) end)
    Widgets.OnClick(Split, function()
        bags:SendSplitItemRequest(common, chosen, bags:GetItemInfo(common, chosen).Count // 2)
    end)
    Widgets.OnClick(Tell, function()
        Chat.Say(("{item:%d}"):format(bags:GetItemInfo(common, chosen).ID))
        Common.ShowTips(MyLoc.Get("UI.Bag.Shown"))
    end)
    Widgets.OnClick(Throw, function() bags:SendDiscardItemRequest(common, chosen) end)
    Widgets.OnClick(Use, function()
        local row = Items.Row(bags:GetItemInfo(common, chosen).ID)
        if row.main == heals then
            bags:SendUseItemRequest(common, chosen, 1, 0)
        else
            bags:SendSwapItemRequest(common, chosen, worn, row.pos)
        end
    end)
end

function OnCancel() self:Close() end

function OnShow()
    chosen = nil
    Lay(true)
end
