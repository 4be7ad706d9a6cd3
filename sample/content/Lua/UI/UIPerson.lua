-- Shows another player as the server describes him: who he is and what he wears. A touch on a piece shows its tip.
local Equipment = require "Lua/UI/Equipment"
local Faces = require "Lua/UI/Faces"
local Items = require "Lua/UI/Items"
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local GameEvent, MyLoc = QEND.GameEvent, QEND.MyLoc

local otherPlayer = QEND.OtherPlayerData.Instance
local equipment = QEND.PlayerData.Instance.EquipMgr

local function WornItem(pos)
    local id = otherPlayer:GetEquipID(pos)
    for _, item in ipairs(otherPlayer.BasicInfo and otherPlayer.BasicInfo.ItemEquipList or {}) do
        if item.TID == id then return item end
    end
end

local function Show()
    local info = otherPlayer.BasicInfo
    Widgets.SetText(Name, info and info.RoleName or "")
    Widgets.SetText(Level, info and tostring(info.Level) or "")
    Widgets.SetText(Job, info and MyLoc.Get("UI.Role.Job." .. info.Prof) or "")
    Widgets.SetText(Power, info and MyLoc.Format("UI.Main.Power", info.Power) or "")
    if info then
        Faces.Show(Face, 100 + info.Prof)
        QEND.OtherPlayerModelShow.ShowOtherPlayerModel()
    end
    Picture:SetActive(info ~= nil)
    Widgets.Fill(Worn, {0, 1, 2}, "UI/Prefabs/Role/Worn", function(line, pos)
        local item = WornItem(pos)
        local tip = item and equipment:GetOtherTipInfo(otherPlayer.BasicInfo, item, pos)
        Items.Show(Widgets.Part(line, "Slot"), item and item.TID, 1, info and info.Prof)
        Widgets.SetText(line, MyLoc.Get("UI.Role.Worn." .. pos), "Place")
        Widgets.SetText(line, item and Items.Row(item.TID).name or MyLoc.Get("UI.Role.Nothing"), "Name")
        Widgets.SetText(line, item and table.concat(Equipment.GainTexts(tip), "  ") or "", "Gains")
        Widgets.OnClick(line, function()
            if tip then Common.ShowItem({tip, job = info.Prof}) end
        end)
    end)
end

-- Closes the panel when the server has refused: the other player may have gone for good.
local function OnAnswer(_, parameter)
    if parameter.intParameter == 0 then return end
    self:Close()
    Common.ShowTips(MyLoc.Get("UI.Role.Gone"))
end

OnRegisterEvent, OnRemoveEvent = Widgets.ListenFunctions {
    [GameEvent.GE_OTHER_PLAYER_INFO] = OnAnswer,
    [GameEvent.GE_OTHER_PLAYER_BASIC] = Show,
}

function Fill(id)
    otherPlayer:SendInfoQueryRequest(id, QEND.OtherPlayerInfoType.INFO_TYPE_BASIC)
    Show()
end

OnLanguage = Show

function OnHide() QEND.OtherPlayerModelShow.HideModel() end
