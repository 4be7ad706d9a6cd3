-- Shows what a merchant sells. A touch chooses the goods; the buttons below buy one or several of them.
local Equipment = require "Lua/UI/Equipment"
local Items = require "Lua/UI/Items"
local Shop = require "Lua/Model/Shop"
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local GameEvent, MyLoc = QEND.GameEvent, QEND.MyLoc

local merchant, goods, chosen = 0, {}, 1
local counts = {1, 5, 20}

local function ShowButtons()
    local row, buttons = goods[chosen], {}
    for _, count in ipairs(row and counts or {}) do
        if count == 1 or (Items.Row(row.itemId).repeats or 1) > 1 then
            table.insert(buttons, {MyLoc.Format("UI.Shop.Buy", count, row.price * count), function() Shop.Buy(row.id, count) end})
        end
    end
    Widgets.FillButtons(Buttons, buttons)
end

-- Shows the text about the chosen goods, and again when the player's level, bag or equipment changes: it tells the
-- level that he needs, and compares gear with his own.
local function ShowAbout()
    local row = goods[chosen]
    Widgets.SetText(About, row and Equipment.DescribeNew(row.itemId) or "")
end

local function ShowGold() Widgets.SetText(Gold, MyLoc.Format("UI.Shop.Gold", Shop.PlayerGold())) end

local function Show()
    goods = Shop.GoodsOf(merchant)
    Widgets.SetText(Heading, t_npc[merchant] and t_npc[merchant].name or MyLoc.Get("UI.Shop.Title"))
    Widgets.Fill(List, goods, "UI/Prefabs/Shop/Goods", function(line, row)
        local item, index = Items.Row(row.itemId), tonumber(line.name)
        Items.Show(Widgets.Part(line, "Picture"), row.itemId)
        Widgets.SetLine(line, item.name, MyLoc.Format("UI.Shop.Price", row.price))
        Widgets.Part(line, "Chosen"):SetActive(index == chosen)
        Widgets.OnClick(line, function()
            chosen = index
            Show()
        end)
    end)
    ShowAbout()
    ShowGold()
    ShowButtons()
end

-- Shows the goods of this merchant.
function Open(npc)
    merchant, chosen = npc, 1
    List.transform.anchoredPosition = {x = 0, y = 0}  -- the list of another merchant may have been scrolled
    Show()
end

OnRegisterEvent, OnRemoveEvent = Widgets.ListenFunctions {
    [GameEvent.GE_PLAYER_CURRENCY] = ShowGold,
    [GameEvent.GE_PLAYER_LV] = ShowAbout,
    [GameEvent.GE_BAG_ITEM_ADD] = ShowAbout,
    [GameEvent.GE_BAG_ITEM_DEL] = ShowAbout,
    [GameEvent.GE_BAG_ITEM_UPDATE] = ShowAbout,
}

OnShow, OnLanguage = Show, Show
