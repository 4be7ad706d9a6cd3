-- The player's settings, and in the world also the buttons that leave it.
local Travel = require "Lua/Travel"
local Widgets = require "Lua/UI/Widgets"
local Settings = require "Lua/Settings"
local QEND = Native.QEND

local settingsByHolder = {[Language] = Settings.language, [Music] = Settings.music, [Sound] = Settings.sound, [Picture] = Settings.picture}

local function ShowPurpose()
    for _, choice in ipairs(Settings.picture.choices) do
        if choice[1] == Settings.picture.Get() then Widgets.SetText(Purpose, QEND.MyLoc.Get(choice[3])) end
    end
end
OnRegisterEvent, OnRemoveEvent = Widgets.ListenFunctions {[QEND.GameEvent.GE_SETTING_CHANGE] = ShowPurpose}

function OnLanguage()
    for holder, setting in pairs(settingsByHolder) do Widgets.ShowChoices(holder, setting) end
    ShowPurpose()
end

function Awake()
    Widgets.OnClick(Fight, function()
        self:Close()
        QEND.MainPanelMgr.Instance:ShowDialog("UIFight")
    end)
    Widgets.OnClick(ChangeRole, function()
        self:Close()
        Common.AskBeforeLeaving("UI.Setting.ChangeRole", function()
            Travel.ExpectAnswer()
            QEND.NetLogicGame.Instance:SendReqLeaveGame()
        end)
    end)
    Widgets.OnClick(Leave, function()
        self:Close()
        Common.AskToLeave()
    end)
end

function OnShow()
    local isInWorld = QEND.MapMgr.Instance:GetCurSceneID() > 0
    WaysOut:SetActive(isInWorld)
    Rows.transform.anchoredPosition = {x = 0, y = isInWorld and 28 or -24}
    OnLanguage()
end
