-- Asks a peaceful player who is attacked whether he wants to fight back.
local Clicks = require "Lua/UI/Clicks"
local Now = require "Lua/Clock"
local Settings = require "Lua/Settings"
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local MyLoc = QEND.MyLoc

local texts = {[Text] = "UI.Attacked.Text", [Ok] = "UI.Attacked.Fight", [Cancel] = "UI.Attacked.Peace"}
local attacker = ""  -- the name of the first player who has attacked him since the question came up

function OnLanguage()
    Widgets.SetText(Title, MyLoc.Format("UI.Attacked.Title", attacker))
    for part, key in pairs(texts) do
        local isButton = part == Ok or part == Cancel
        Widgets.SetText(part, MyLoc.Get(key), isButton and "Label" or nil)
    end
end

function Awake()
    Single:SetActive(false)
    Widgets.OnClick(Cancel, function() self:Close() end)
    Widgets.OnClick(Ok, function()
        Settings.fightMode.Set(Settings.fightMode.fight)
        self:Close()
    end)
end

-- The question comes by itself while the player's fingers are busy, so its button takes no touch at first.
function OnShow()
    attacker = ""
    OnLanguage()
    Clicks.SetMeaning(Ok, Now())
end

-- The attack that has brought the question is reported right after the panel opens.
OnRegisterEvent, OnRemoveEvent = Widgets.ListenFunctions {[QEND.GameEvent.GE_PLAYER_PK_HURT] = function(_, blow)
    if attacker ~= "" then return end
    attacker = blow.objParameter.mBaseAttr.Name
    OnLanguage()
end}

-- A player who has been defeated meanwhile is asked something else.
function Update()
    local player = QEND.CoreEntry.gActorMgr.MainPlayer
    if self.IsShown and IsAlive(player) and player:IsDeath() then self:Close() end
end

function OnCancel() self:Close() end
