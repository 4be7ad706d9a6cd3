-- Shows the models of the player's team, also after somebody has come, gone or changed his equipment.
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local GameEvent = QEND.GameEvent

local team = QEND.TeamData.Instance

local function Show()
    QEND.TeamModelShow.ShowTeamModel()
    for index = 1, QEND.TeamData.TEAM_MEMBER_MAX do
        local member = team.Members[index]
        Widgets.SetText(Picture, member and (QEND.PlayerData.GetPlayerName(member.RoleName)) or "", "Turn" .. index .. "/Name")
    end
end

OnRegisterEvent, OnRemoveEvent = Widgets.ListenFunctions {
    [GameEvent.GE_TEAM_INFO] = Show,
    [GameEvent.GE_TEAM_JOIN] = Show,
    [GameEvent.GE_TEAM_EXIT] = Show,
    [GameEvent.GE_TEAM_ROLE_UPDATE] = Show,
}

OnShow, OnLanguage = Show, Show

function OnHide() QEND.TeamModelShow.HideTeamModel() end
