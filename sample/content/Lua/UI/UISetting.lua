-- The player's settings, and in the world the ways out of it.
local Widgets = require "Lua/UI/Widgets"
local Settings = require "Lua/Settings"
local QEND = Native.QEND

local rows = {[Language] = Settings.language, [Music] = Settings.music, [Sound] = Settings.sound, [Picture] = Settings.picture}

function OnLanguage()
    for holder, setting in pairs(rows) do Widgets.Choose(holder, setting) end
end

function Awake()
    Widgets.OnClick(Close, function() self:Close() end)
    Widgets.OnClick(Fight, function()
        self:Close()
        QEND.MainPanelMgr.Instance:ShowDialog("UIFight")
    end)
    Widgets.OnClick(ChangeRole, function()
        self:Close()
        QEND.NetLogicGame.Instance:SendReqLeaveGame()
    end)
    Widgets.OnClick(Leave, function()
        self:Close()
        Common.AskToLeave()
    end)
end

function OnShow()
    local inWorld = QEND.MapMgr.Instance:GetCurSceneID() > 0
    WaysOut:SetActive(inWorld)
    Rows.transform.anchoredPosition = {x = 0, y = inWorld and 28 or -24}
    OnLanguage()
end
