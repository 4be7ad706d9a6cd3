-- Writes a letter to another player. A touched item goes along with it, as many of it as the player chooses.
local Items = require "Lua/UI/Items"
local Widgets = require "Lua/UI/Widgets"
local engine, QEND = Native.engine, Native.QEND
local GameEvent, MyLoc = QEND.GameEvent, QEND.MyLoc

local bags = QEND.PlayerData.Instance.BagData
local commonBag = 0  -- a bag
local maxBytes = 500  -- bytes of text

local grid = Grid:GetComponent(Native.Lui.LGridView)
local receiverId, receiverName
local chosenUid, count  -- the UID of the chosen item, in whichever slot it lies, and how many of it go along

local function ChosenItem() return chosenUid and bags:GetItemInfoByUID(commonBag, chosenUid) end

local function ShowChosen()
    local item = ChosenItem()
    if item then count = math.min(count, item.Count) end
    for _, button in ipairs {Fewer, More} do button:SetActive(item ~= nil and item.Count > 1) end
    Widgets.SetText(Chosen, item and MyLoc.Format("UI.Letter.With", Items.Row(item.ID).name, count) or MyLoc.Get("UI.Letter.Choose"))
end

local function FillSlot(pos, slot)
    slot.name = tostring(pos + 1)
    local item = bags:GetItemInfo(commonBag, pos)
    Items.Show(slot, item and item.ID, item and item.Count)
    Widgets.Part(slot, "Chosen"):SetActive(item ~= nil and item.UID == chosenUid)
    Widgets.OnCellClick(slot, slot, function(number)
        local touched = bags:GetItemInfo(commonBag, number - 1)
        chosenUid, count = touched and touched.UID ~= chosenUid and touched.UID or nil, 1
        ShowBag()
    end)
end

function ShowBag()
    for _, cell in ipairs(grid:getCells()) do FillSlot(cell.idx, cell.node) end
    ShowChosen()
end

function WriteTo(playerId, playerName)
    if playerId ~= receiverId then Words:GetComponent(engine.InputField).text = "" end
    Widgets.SetFieldPurpose("UILetter", "letter " .. playerId)
    receiverId, receiverName, chosenUid = playerId, playerName, nil
    Widgets.SetText(Heading, MyLoc.Format("UI.Letter.Title", receiverName))
    Widgets.LayOutGrid(grid, bags:GetBagInfo(commonBag).Size, true)
    ShowChosen()
    Words:GetComponent(engine.InputField):Focus()
end

local function SendLetter()
    local item = ChosenItem()
    local text = Widgets.TypedText(Words)
    if not receiverId or not item and text == "" then return end
    if #text > maxBytes then return Common.ShowTips(MyLoc.Get("消息太长，无法发送")) end
    if item and (Items.WarnIfBagSorting() or bags:IsAsked(commonBag, item.Pos)) then return end
    -- The server of this world takes letters as commands.
    QEND.GmMgr.SendGMCommand(QEND.PlayerData.Instance.RoleID,
        ("letter %d %d %d %d %s"):format(receiverId, commonBag, item and item.Pos or 0, item and count or 0, text))
    Widgets.ClearSent(Words, "UILetter")
    chosenUid = nil  -- the words may come back, while the item has arrived
    ShowBag()
    self:Close()
end

function Awake()
    grid:SetCellHandle(FillSlot)
    for button, change in pairs {[Fewer] = -1, [More] = 1} do
        button:GetComponent(QEND.OnButtonPressed).action = function()
            count = math.max(1, count + change)
            ShowChosen()
        end
    end
    Widgets.OnClick(Send, SendLetter)
    QEND.UIEventListener.Get(Words).onSubmit = SendLetter
    Widgets.KeepFocus(Widgets.Part(self, "Frame"), Words)
end

OnRegisterEvent, OnRemoveEvent = Widgets.ListenFunctions {
    [GameEvent.GE_BAG_INFO] = function(_, parameter)
        if parameter.intParameter ~= commonBag then return end
        Widgets.LayOutGrid(grid, bags:GetBagInfo(commonBag).Size, false)
        ShowChosen()
    end,
    [GameEvent.GE_BAG_SIZE] = function() Widgets.LayOutGrid(grid, bags:GetBagInfo(commonBag).Size, false) end,
    [GameEvent.GE_BAG_ITEM_DEL] = function() ShowBag() end,
    [GameEvent.GE_BAG_ITEM_UPDATE] = function() ShowBag() end,
    [GameEvent.GE_BAG_ITEM_ADD] = function() ShowBag() end,
}
