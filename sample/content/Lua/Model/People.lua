-- Handles what other players ask the player: to come along, to be friends, to join a team or a guild. Also shows news
-- of his team and his letters, and handles touches of other players.
local Chat = require "Lua/Model/Chat"
local OnEvent = require "Lua/OnEvent"
local Now = require "Lua/Clock"
local Questions = require "Lua/Model/Questions"
local QEND = Native.QEND
local GameEvent, MyLoc = QEND.GameEvent, QEND.MyLoc
local Ask = Questions.Ask

local People = {}

local team, friends, guild, player = QEND.TeamData.Instance, QEND.FriendData.Instance, QEND.GuildData.Instance, QEND.PlayerData.Instance

-- Tells the player that an invitation is over, since he has joined somebody else.
local function TellInvitationOver(textKey, inviterName)
    local text = MyLoc.Format(textKey, inviterName)
    Chat.Add(text)
    Common.ShowTips(text)
end

local byGuest = 1  -- the type of the invitations that the server's guests send: whoever accepts one leads the team

-- An invitation that the player can't accept any more, since he has teammates, is declined: so the server can tell the
-- player who has sent it. Invitations of guests come after those of other players.
local function OnTeamInvitation()
    local invitation = team:GetNextInviteJoinInfo()
    if not invitation then return end
    team:RemoveFirstInviteJoinInfo()
    local name, isByGuest = invitation.LeaderName, invitation.Type == byGuest
    local function Answer(yes) team:SendInviteApproveRequest(invitation.TeamID, yes and 1 or 2, invitation.Type) end
    local function OnDropped()
        -- The player has joined this team in another way. Some servers give a team the id of its leader.
        if team.TeamID == invitation.TeamID or team:GetTeamRole(invitation.TeamID) then return end
        Answer(false)
        if not isByGuest then TellInvitationOver("UI.People.TeamInvitationOver", name) end
    end
    Ask(MyLoc.Format(isByGuest and "UI.People.WantsTeam" or "UI.People.InvitesTeam", name),
        function() return #team.Members < 2 end, Answer, {isMinor = isByGuest, onDropped = OnDropped})
end

local function OnTeamJoinRequest()
    for _, request in ipairs(team.JoinRequestInfos) do
        local id = request.RoleID
        Ask(MyLoc.Format("UI.People.AsksTeam", request.Name), function() return team:GetJoinRequestInfo(id) ~= nil end,
            function(yes) team:SendJoinApproveRequest(id, yes and 1 or 2) end)
    end
end

local function OnFriendRequest()
    local request = friends:GetFirstAddApplyInfo()
    if not request then return end
    friends:RemoveFirstAddApplyInfo()
    local id = request.ID
    Ask(MyLoc.Format("UI.People.AsksFriend", request.Name),
        function() return not friends:IsFriend(id) and not friends:IsInBlackList(id) end,
        function(yes) friends:SendApproveOnRequest(id, yes and 1 or 0) end)
end

local function OnGuildInvitation(_, parameter)
    local inviter = parameter.longParameter
    local name, guildName = parameter.stringParameter:match("^([^,]*),(.*)$")
    local function Answer(yes) guild:SendInviteResultRequest(inviter, yes and 0 or 1) end
    local function OnDropped()
        if guild.GuildName == guildName then return end
        Answer(false)
        TellInvitationOver("UI.People.GuildInvitationOver", name)
    end
    Ask(MyLoc.Format("UI.People.InvitesGuild", name, guildName), function() return guild.GuildID == 0 end, Answer,
        {onDropped = OnDropped})
end

-- The server sends how many members the guild has now, or only that something about one of them has changed. The client
-- asks for the list of members if their number is new, and while the list is open.
local function OnGuildChanged()
    if guild.GuildID == 0 then return end
    local isListed = QEND.MainPanelMgr.Instance:IsShow("UIPeople")
    if isListed or guild.GuildInfo.MemCnt ~= #guild.MemberList then guild:SendQueryGuildMemberRequest() end
end

-- The server sends only how many players want to join the guild, so the client asks for their list.
local function OnGuildApplications()
    if guild.GuildID ~= 0 and guild.GuildInfo.ApplyNum ~= #guild.ApplysList then guild:SendQueryApplyListRequest() end
end

local dungeonQuestion    -- the text of the present question about a dungeon, or nil
local calledDungeon = 0  -- the map of the dungeon for which the player himself has asked his team, or 0

-- Returns the question whether to enter the dungeon. For a leader it also names the teammates who can't come: he
-- decides whether to go without them.
local function DungeonQuestionText()
    local map, absentMates = t_map[team.DungeonId] and t_map[team.DungeonId].name or team.DungeonId, {}
    for _, mate in ipairs(team.CaptainRoleID == player.RoleID and team.Members or {}) do
        if not team:GetTeamStatus(mate.RoleID) then table.insert(absentMates, mate.RoleName) end
    end
    if #absentMates == 0 then return MyLoc.Format("UI.People.EnterAsk", map) end
    return MyLoc.Format("UI.People.EnterWithout", map, table.concat(absentMates, ", "))
end

local function OnTeamDungeonChanged()
    local ownStatus = team.DungeonId ~= 0 and team:GetTeamStatus(player.RoleID) or nil
    -- A leader who calls the others into his dungeon isn't asked himself.
    local hasCalled = ownStatus and ownStatus.Status == 1 or not ownStatus and team.CaptainRoleID == player.RoleID
    local newCalledDungeon = hasCalled and team.DungeonId or 0
    if newCalledDungeon ~= 0 and newCalledDungeon ~= calledDungeon then Common.ShowTips(MyLoc.Get("UI.People.TeamAsked")) end
    calledDungeon = newCalledDungeon
    local question = ownStatus and ownStatus.Status == 0 and DungeonQuestionText() or nil
    if question == dungeonQuestion then return end
    dungeonQuestion = question
    if not question then return Questions.ShowNext() end
    Ask(question, function() return dungeonQuestion == question and team.TeamID ~= 0 end, function(yes)
        dungeonQuestion = nil
        team:SendReplyTeamDungeonRequest(yes and 1 or 0)
    end, {isUrgent = true})
end

local latestNews = {}  -- the text key of the latest news about each teammate, by role ids

local function OnTeammatesChanged()
    for _, mate in ipairs(team.Members) do
        local news = mate.Online ~= 1 and "UI.People.MateLost" or mate.HP <= 0 and mate.MaxHP > 0 and "UI.People.MateFell" or nil
        if news and news ~= latestNews[mate.RoleID] and mate.RoleID ~= player.RoleID then
            Common.ShowTips(MyLoc.Format(news, mate.RoleName))
        end
        latestNews[mate.RoleID] = news
    end
end

-- The first touch of another player selects him, the second one shows what the player can do with him. Enemies are only
-- selected.
local selectedId
local knowsSecondTouch = false  -- whether he has learned what a second touch does
local touchedAt = -1  -- when he has last touched something in the world, which selects it at once
local function OnTargetSelected(_, parameter)
    -- In a fight the game selects targets by itself: the player doesn't mean to talk to them.
    if Now() - touchedAt > 0.1 then
        selectedId = nil
        return
    end
    local actor = parameter.objParameter
    local isPlayer = IsAlive(actor) and actor.mActorType == QEND.ActorType.AT_REMOTE_PLAYER
    local isPeaceful = isPlayer and not QEND.CoreEntry.gActorMgr.MainPlayer:IsCanAttack(actor)
    local isSecondTouch = isPeaceful and selectedId == actor.ServerID
    selectedId = isPlayer and actor.ServerID or nil
    if isSecondTouch then
        Common.ShowPlayerActions(selectedId, actor.mBaseAttr.Name, actor.mBaseAttr.Level)
    elseif isPeaceful and not knowsSecondTouch then
        Common.ShowTips(MyLoc.Format("UI.People.TouchAgain", actor.mBaseAttr.Name))
    end
    knowsSecondTouch = knowsSecondTouch or isSecondTouch
end

local function OnNewLetter()
    QEND.NetLogicGame.Instance:SendReqGetMailList()
    Common.ShowTips(MyLoc.Get("UI.People.NewLetter"))
end

local function OnLetterItemsTaken(answer)
    for _, item in ipairs(answer.items) do
        if item.result == -1 then return Common.ShowTips(MyLoc.Get("UI.People.NoRoom")) end
    end
end

for event, listener in pairs {
    [GameEvent.GE_TEAM_INVITE_REQUEST] = OnTeamInvitation,
    [GameEvent.GE_TEAM_JOIN_REQUEST] = OnTeamJoinRequest,
    [GameEvent.GE_FRIEND_REMOVE_RELATION] = OnFriendRequest,
    [GameEvent.GE_GUILD_BE_INVITED] = OnGuildInvitation,
    [GameEvent.GE_GUILD_UPDATE] = OnGuildChanged,
    [GameEvent.GE_GUILD_APPLY_NUMBER] = OnGuildApplications,
    [GameEvent.GE_TEAM_DUNGEON_UPDATE] = OnTeamDungeonChanged,
    [GameEvent.GE_TEAM_ROLE_UPDATE] = OnTeammatesChanged,
    [GameEvent.GE_TEAM_ROLE_UPDATE_HPMP] = OnTeammatesChanged,
    [GameEvent.GE_CC_MyTakeAction] = function() touchedAt = Now() end,
    [GameEvent.GE_SELECT_TARGET] = OnTargetSelected,
    [GameEvent.GE_NotifyMail] = OnNewLetter,
    [GameEvent.GE_GetMailItemResult] = OnLetterItemsTaken,
} do
    OnEvent(event, listener)
end

-- Forgets the questions and the news for the last role.
function People.Reset()
    dungeonQuestion, calledDungeon, latestNews, selectedId = nil, 0, {}, nil
    Questions.Reset()
end

return People
