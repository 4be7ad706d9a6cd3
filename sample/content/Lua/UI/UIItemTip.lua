-- Shows the tip of an item. `Fill` gets the id of an item, one of the player's own items, or an EquipTipInfo from a
-- link; for another player's piece {tip, job = his profession}. Its other arguments are actions for the buttons: each
-- has a function `text`, and `call`. The panel closes with a touch of a button, unless the action `stays`.
local Clicks = require "Lua/UI/Clicks"
local Equipment = require "Lua/UI/Equipment"
local Items = require "Lua/UI/Items"
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local GameEvent = QEND.GameEvent

local shownItem, job, actions
local buttons = {Act, Second, Third}

local function IdAndText()
    if type(shownItem) == "number" then return shownItem, Items.Describe(shownItem) end
    if shownItem.itemInfo then return shownItem.itemInfo.ID, Equipment.Describe(shownItem) .. Equipment.DescribeSet(shownItem) end
    if not Equipment.IsEquipment(shownItem.ID) then return shownItem.ID, Items.Describe(shownItem.ID) end
    return shownItem.ID, Equipment.DescribeOwn(shownItem) .. Equipment.DescribeSet(QEND.PlayerData.Instance.EquipMgr:GetMyTipInfo(shownItem))
end

local function Show()
    if not shownItem then return end
    local id, about = IdAndText()
    Widgets.SetText(Heading, Items.Row(id).name)
    Widgets.SetText(About, about)
    Items.Show(Picture, id, 1, job)
    Actions.transform.sizeDelta = {x = #actions * 142 - 8, y = 46}
    for number, button in ipairs(buttons) do
        button:SetActive(actions[number] ~= nil)
        if actions[number] then Widgets.SetText(button, actions[number].text(), "Label") end
    end
end

function Fill(item, ...)
    shownItem, job, actions = item, nil, {...}
    if type(item) == "table" then shownItem, job = item[1], item.job end
    Show()
    Clicks.PlaceOffFinger(Actions.transform.parent, -10, {Actions})
end

OnLanguage = Show

-- Events after which the text may be another one: the actions change the piece, and a new level may allow the player to
-- wear it.
OnRegisterEvent, OnRemoveEvent = Widgets.ListenFunctions {
    [GameEvent.GE_PLAYER_LV] = Show,
    [GameEvent.GE_EQUIP_POSLEVELUP] = Show,
    [GameEvent.GE_EQUIP_EQUIPADD] = Show,
    [GameEvent.GE_EquipPeiYang] = Show,
}

function Awake()
    for number, button in ipairs(buttons) do
        Widgets.OnClick(button, function()
            local action = actions[number]
            if not action.stays then self:Close() end
            action.call()
        end)
    end
end
