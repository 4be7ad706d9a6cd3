-- The player's settings, and in the world the ways out of it.
local Widgets = require "Lua/UI/Widgets"
local Settings = require "Lua/Settings"
local QEND = Native.QEND
local Translate = QEND.MyLoc.Get

local rows = {[Language] = Settings.language, [Music] = Settings.music, [Sound] = Settings.sound, [Picture] = Settings.picture}

local function ShowRow(holder, setting)
    local chosen = setting.Get()
    Widgets.Fill(holder, setting.choices, "UI/Prefabs/Common/Choice", function(button, choice)
        Widgets.SetText(button, Translate(choice[2]), "Label")
        button.transform:Find("Chosen").gameObject:SetActive(choice[1] == chosen)
        Widgets.OnClick(button, function()
            setting.Set(choice[1])
            ShowRow(holder, setting)
        end)
    end)
end

function OnLanguage()
    for holder, setting in pairs(rows) do ShowRow(holder, setting) end
end

function Awake()
    Widgets.OnClick(Close, function() self:Close() end)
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
    Rows.transform.anchoredPosition = {x = 0, y = inWorld and 0 or -36}
    OnLanguage()
end
