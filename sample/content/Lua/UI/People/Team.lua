-- The tab of UIPeople with the player's team, and players who could join it.
local Dungeons = require "Lua/Model/Dungeons"
local Persons = require "Lua/UI/People/Persons"
local Travel = require "Lua/Travel"
local QEND = Native.QEND
local GameEvent, MyLoc = QEND.GameEvent, QEND.MyLoc

local team, player = QEND.TeamData.Instance, QEND.PlayerData.Instance

local Team = {
    title = "UI.People.Team",
    emptyText = "UI.People.NobodyNear",
    events = {
        GameEvent.GE_TEAM_INFO, GameEvent.GE_TEAM_JOIN, GameEvent.GE_TEAM_EXIT, GameEvent.GE_TEAM_ROLE_UPDATE,
        GameEvent.GE_TEAM_ROLE_UPDATE_HPMP, GameEvent.GE_TEAM_NEARBY_TEAM, GameEvent.GE_TEAM_NEARBY_ROLE,
        GameEvent.GE_TEAM_AUTO_SETTING, GameEvent.GE_TEAM_DUNGEON_UPDATE, GameEvent.GE_TEAM_DUNGEON_UPDATE_PREPARE,
        GameEvent.GE_PLAYER_LV,  -- he may lead them to more maps
    },
    asksEachSecond = true,  -- no event tells that others have founded or left a team
}

local PlainName = Persons.PlainName

-- Returns a teammate's health in percent, or whether he is away. While the whole team is asked about a dungeon, returns
-- whether he has answered.
local function StateText(member)
    local answer = team.DungeonId ~= 0 and team:GetTeamStatus(member.RoleID)
    if answer then return MyLoc.Get(answer.Status == 1 and "UI.People.Ready" or "UI.People.Waits") end
    if member.Online ~= 1 then return MyLoc.Get("UI.People.Away") end
    return (member.MaxHP > 0 and math.floor(member.HP * 100 / member.MaxHP + 0.5) or 0) .. " %"
end

function Team.List()
    local list = {}
    for _, member in ipairs(team.Members) do
        table.insert(list, {
            id = member.RoleID, name = PlainName(member.RoleName), member = member, note = StateText(member),
            mark = member.TeamPos == 1 and "★ " or nil,
        })
    end
    -- A player who is alone in his team can still join another team. To him, others who are alone in theirs are players whom
    -- he can invite, so the list names them further below.
    for _, other in ipairs(#team.Members < 2 and team.NearbyTeam or {}) do
        if team.TeamID == 0 or other.RoleNum > 1 then
            table.insert(list, {
                id = -other.TeamID, name = MyLoc.Format("UI.People.TeamOf", PlainName(other.LeaderName)), team = other.TeamID,
                note = other.RoleNum .. " / " .. QEND.TeamData.TEAM_MEMBER_MAX,
            })
        end
    end
    local stranger = MyLoc.Get(team.TeamID == 0 and "UI.People.Near" or "UI.People.NotInTeam")
    for _, role in ipairs(team.NearbyRoles) do
        if not team:IsInTeam(role.RoleID) then
            table.insert(list, {id = role.RoleID, name = PlainName(role.RoleName), level = role.Level, note = stranger})
        end
    end
    return list
end

function Team.About(entry)
    if not entry then
        return MyLoc.Get(team.AutoTeam and "UI.People.Searches" or team.TeamID == 0 and "UI.People.NoTeam" or "UI.People.TeamHint")
    end
    local member = entry.member
    if not member then return entry.level and MyLoc.Format("UI.Role.Level", entry.level) or "" end
    local map = t_map[member.MapID]
    return table.concat({MyLoc.Format("UI.Role.Level", member.Level), map and map.name or "", member.HP .. " / " .. member.MaxHP}, "\n")
end

-- Maps that a team may enter together.
local teamMaps = {1003, 1002, 1008, 1011}

-- Returns the level that the portals to a map need, or nil when none leads there.
local function PortalLevel(map)
    local level
    for _, portal in pairs(t_portal) do
        if portal.targetMap == map then level = math.max(level or 1, portal.limitLv) end
    end
    return level
end

-- Returns whether the server lets the leader go to another map now.
local function CanCallTeamTo(map)
    local level = player.BaseAttr.Level
    if not t_map[map] or (PortalLevel(map) or 1) > level then return false end
    local dungeon = Dungeons.FindByMap(map)
    return not dungeon or level >= (dungeon.level or 1) and (Dungeons.State(dungeon).left or 1) > 0
end

-- Returns whether a teammate is on another map whom the server lets come to the leader's map. Nobody is called out of a
-- dungeon, an activity or the arena.
local function HasMateToCallTo(map)
    local level = PortalLevel(map)
    for _, mate in ipairs(level and team.Members or {}) do
        local isElsewhere = mate.RoleID ~= player.RoleID and mate.Online == 1 and mate.MapID ~= map
        local isFree = t_map[mate.MapID] and Travel.IsOpenMap(mate.MapID)
        if isElsewhere and isFree and mate.Level >= level then return true end
    end
    return false
end

-- Returns the maps to which the leader can call the team now. His own map is the last one: its button vanishes when all
-- teammates are there.
local function CallableMaps()
    local currentMap, callableMaps = QEND.MapMgr.Instance:GetCurSceneID(), {}
    if Travel.RefusalText() then return callableMaps end
    for _, map in ipairs(teamMaps) do
        if map ~= currentMap and CanCallTeamTo(map) then table.insert(callableMaps, map) end
    end
    if HasMateToCallTo(currentMap) then table.insert(callableMaps, currentMap) end
    return callableMaps
end

-- Calls the team to a map. The leader is asked first when he goes there himself: a dungeon takes one of today's visits.
local function CallTeamTo(map)
    local name = t_map[map].name
    local function Call() QEND.NetLogicGame.Instance:SendSecretTeamStart(map) end
    if map == QEND.MapMgr.Instance:GetCurSceneID() then return Call() end
    Common.ShowTipDlg(name, MyLoc.Format("UI.People.EnterAsk", name), Call)
end

function Team.Actions(entry)
    local actions = {}
    local ownId, isLeader = player.RoleID, team.TeamID ~= 0 and team.CaptainRoleID == player.RoleID
    if entry and entry.team then
        table.insert(actions, {"UI.People.AskToJoin", function() team:SendApplyRequest(entry.team) end})
    elseif entry and entry.id ~= ownId then
        actions = Persons.Actions(entry.id, entry.name)
    end
    if team.TeamID ~= 0 then
        table.insert(actions, {"UI.People.SeeTeam", function() QEND.MainPanelMgr.Instance:ShowDialog("UITeam") end})
    end
    if team.TeamID == 0 then
        table.insert(actions, {"UI.People.NewTeam", function() team:SendCreateTeamRequest(0) end})
    else
        table.insert(actions, Persons.ConfirmedAction("UI.People.LeaveTeam", function() team:SendQuitRequest() end))
    end
    if Persons.CanInviteToTeam() then
        table.insert(actions, {team.AutoTeam and "UI.People.StopSearch" or "UI.People.Search", function() team:SendSetAutoTeamRequest() end})
    end
    -- "Make leader" and "Remove" stand last: neither takes the place of the invitation when the other player joins.
    if entry and entry.member and entry.id ~= ownId and isLeader then
        table.insert(actions, Persons.ConfirmedAction("UI.People.Lead", function() team:SendTransferRequest(entry.id) end, entry.name))
        table.insert(actions, Persons.ConfirmedAction("UI.People.Fire", function() team:SendFireRequest(entry.id) end, entry.name))
    end
    if isLeader and team.DungeonId == 0 and (not entry or entry.id == ownId) then  -- else the team is being asked already
        for _, map in ipairs(CallableMaps()) do
            table.insert(actions, {t_map[map].name, function() CallTeamTo(map) end,
                                   text = MyLoc.Format("UI.People.CallTeam", t_map[map].name)})
        end
    end
    return actions
end

function Team.RequestData()
    team:SendNearbyRoleRequest()
    team:SendNearbyTeamRequest()
end

function Team.RequestNearby()
    Persons.RequestAgain(team, "NearbyRoles", "SendNearbyRoleRequest")
    Persons.RequestAgain(team, "NearbyTeam", "SendNearbyTeamRequest")
end

return Team
