-- The button beside the skills that uses what heals most. A player who has to open his bag for that is defeated
-- meanwhile.
local Items = require "Lua/UI/Items"
local Widgets = require "Lua/UI/Widgets"
local engine, QEND = Native.engine, Native.QEND
local MyLoc = QEND.MyLoc

local bags = QEND.PlayerData.Instance.BagData
local commonBag, healingKind = 0, 2  -- the bag, and the column "main" of items that heal

local Remedy = {}

local function BestRemedy()
    local bestItem, highestHealing = nil, 0
    for id, row in pairs(t_item) do
        local item = row.main == healingKind and row.use_param_1 > highestHealing and bags:GetItemInfoById(commonBag, id)
        if item then bestItem, highestHealing = item, row.use_param_1 end
    end
    return bestItem
end

-- Shows how many of the best item the player has, and how long he has to wait for the next one.
function Remedy.Show(button)
    local item = BestRemedy()
    Widgets.Part(button, "Icon"):SetActive(item ~= nil)
    Widgets.SetText(button, item and tostring(bags:GetItemNumber(commonBag, item.ID)) or "", "Count")
    local row = item and t_item[item.ID]
    Widgets.Part(button, "Wait"):GetComponent(engine.Image).fillAmount = row and row.cd > 0 and item.CD * 1000 / row.cd or 0
    if item then Widgets.SetPicture(button, row.icon, "Icon") end
end

-- Returns whether the player has full health, and tells him so. Then he keeps the item.
function Remedy.WarnIfHealthFull()
    local attributes = QEND.PlayerData.Instance.BaseAttr
    if attributes.CurHP < attributes.MaxHP then return false end
    Common.ShowTips(MyLoc.Get("UI.Main.Well"))
    return true
end

function Remedy.Eat()
    local item = BestRemedy()
    if not item then return Common.ShowTips(MyLoc.Get("UI.Main.NoRemedy")) end
    if item.CD > 0 or Remedy.WarnIfHealthFull() or Items.WarnIfBagSorting() then return end  -- the button shows the wait
    bags:SendUseItemRequest(commonBag, item.Pos, 1, 0)
end

return Remedy
