-- What others ask the player: to go along, to be friends, to belong to their guild. One question at a time, in the order
-- in which they come; one whose reason has gone is not asked.
local QEND = Native.QEND
local GameEvent, MyLoc = QEND.GameEvent, QEND.MyLoc
local panels = QEND.MainPanelMgr.Instance
local dialog = "UICommonTk"

local People = {}
local questions = {}
local current  -- the one that is shown

local function Next()
    if panels:IsShow(dialog) or not panels:IsShow("UIMain") then return end
    current = table.remove(questions, 1)
    if not current then return end
    if not current.holds() then return Next() end
    local asked = current
    Common.ShowTipDlg(MyLoc.Get(asked.title), asked.text, function() asked.answer(true) end, function() asked.answer(false) end)
end

-- `answer` gets true or false.
local function Ask(title, text, holds, answer)
    table.insert(questions, {title = title, text = text, holds = holds, answer = answer})
    Next()
end

-- What is asked about has gone.
local function Withdraw()
    if current and panels:IsShow(dialog) and not current.holds() then panels:HideDialog(dialog, true) end
end

local team, friends, guild = QEND.TeamData.Instance, QEND.FriendData.Instance, QEND.GuildData.Instance

local function OnInvited()
    local invitation = team:GetNextInviteJoinInfo()
    if not invitation then return end
    team:RemoveFirstInviteJoinInfo()
    Ask("UI.People.Team", MyLoc.Format("UI.People.InvitesTeam", invitation.LeaderName), function() return team.TeamID == 0 end,
        function(yes) team:SendInviteApproveRequest(invitation.TeamID, yes and 1 or 2, invitation.Type) end)
end

local asked = {}  -- roles whose question waits

local function OnJoinRequest()
    for _, request in ipairs(team.JoinRequestInfos) do
        if not asked[request.RoleID] then
            asked[request.RoleID] = true
            Ask("UI.People.Team", MyLoc.Format("UI.People.AsksTeam", request.Name), function()
                if team:GetJoinRequestInfo(request.RoleID) then return true end
                asked[request.RoleID] = nil
            end, function(yes)
                asked[request.RoleID] = nil
                team:SendJoinApproveRequest(request.RoleID, yes and 1 or 2)
            end)
        end
    end
end

local function OnFriends()
    local apply = friends:GetFirstAddApplyInfo()
    if not apply then return end
    friends:RemoveFirstAddApplyInfo()
    local id = apply.ID
    Ask("UI.People.Friends", MyLoc.Format("UI.People.AsksFriend", apply.Name), function() return not friends:IsFriend(id) end,
        function(yes) friends:SendApproveOnRequest(id, yes and 1 or 0) end)
end

local function OnGuild(_, parameter)
    local inviter = parameter.longParameter
    local name, called = parameter.stringParameter:match("^([^,]*),(.*)$")
    Ask("UI.People.Guild", MyLoc.Format("UI.People.InvitesGuild", name, called), function() return guild.GuildID == 0 end,
        function(yes) guild:SendInviteResultRequest(inviter, yes and 0 or 1) end)
end

local function OnDungeon()
    Withdraw()
    local own = team:GetTeamStatus(QEND.PlayerData.Instance.RoleID)
    if team.DungeonId == 0 or not own or own.Status ~= 0 then return end
    local dungeon = team.DungeonId
    Ask("UI.People.Team", MyLoc.Format("UI.People.EnterAsk", t_map[dungeon] and t_map[dungeon].name or dungeon),
        function() return team.DungeonId == dungeon end, function(yes) team:SendReplyTeamDungeonRequest(yes and 1 or 0) end)
end

local function OnNewLetter()
    QEND.NetLogicGame.Instance:SendReqGetMailList()
    Common.ShowTips(MyLoc.Get("UI.People.NewLetter"))
end

local function OnTaken(_, parameter)
    for _, answer in ipairs(parameter.msgParameter.items) do
        if answer.result == -1 then return Common.ShowTips(MyLoc.Get("UI.People.NoRoom")) end
    end
end

local events = QEND.CoreEntry.gEventMgr
for event, listener in pairs {
    [GameEvent.GE_TEAM_INVITE_REQUEST] = OnInvited,
    [GameEvent.GE_TEAM_JOIN_REQUEST] = OnJoinRequest,
    [GameEvent.GE_FRIEND_REMOVE_RELATION] = OnFriends,
    [GameEvent.GE_GUILD_BE_INVITED] = OnGuild,
    [GameEvent.GE_TEAM_DUNGEON_UPDATE] = OnDungeon,
    [GameEvent.GE_TEAM_INFO] = Withdraw,
    [GameEvent.GE_NotifyMail] = OnNewLetter,
    [GameEvent.GE_GetMailItemResult] = OnTaken,
    [GameEvent.GE_UI_CLOSE] = function(_, parameter)
        if parameter.stringParameter == dialog then Next() end
    end,
    [GameEvent.GE_UI_OPEN] = function(_, parameter)
        if parameter.stringParameter == "UIMain" then Next() end
    end,
} do
    events:AddListener(event, listener, false)
end

-- Another role comes.
function People.Reset() questions, asked, current = {}, {}, nil end

return People
