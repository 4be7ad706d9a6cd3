-- The panel of the world: who plays, and the way out.
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local Translate = QEND.MyLoc.Get

local panels = QEND.MainPanelMgr.Instance

local function LeaveGame()
    Common.ShowTipDlg(Translate("UI.Main.Leave"), Translate("UI.Main.LeaveAsk"), function()
        QEND.CoreEntry.gEventMgr:TriggerEvent(QEND.GameEvent.GE_THIRDPARTY_LOGOUT)
    end)
end

function Awake()
    Widgets.OnClick(Leave, LeaveGame)
end

function OnShow()
    local role = QEND.Account.Instance:GetCurrRoleInfo()
    Widgets.SetText(Name, role.Name)
    Widgets.SetText(Level, QEND.MyLoc.Format("UI.Main.Level", role.Level))
    -- A change to another panel has closed the joystick with all dialogs.
    if panels:HasPanel("JoystickPanel") then panels:ShowDialog("JoystickPanel") end
end
