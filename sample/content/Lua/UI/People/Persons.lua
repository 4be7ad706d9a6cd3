-- The actions with another player, wherever the player meets him: in a list, or by a touch on his name in the chat.
local QEND = Native.QEND
local panels = QEND.MainPanelMgr.Instance

local Persons = {}

function Persons.Whisper(playerId, playerName)
    panels:ShowDialog("UIChat"):GetEnvTable().TalkTo(playerId, playerName)
end

function Persons.WriteLetter(playerId, playerName)
    panels:ShowDialog("UILetter"):GetEnvTable().WriteTo(playerId, playerName)
end

-- Returns an action for UIPeople that can't be taken back: the player is asked before. `detail` goes into the question.
function Persons.ConfirmedAction(textKey, call, detail)
    return {textKey, function() Common.Ask(textKey, call, detail) end}
end

-- Returns whether the player can invite others to his team.
function Persons.CanInviteToTeam()
    local team = QEND.TeamData.Instance
    return team.TeamID == 0 or team.CaptainRoleID == QEND.PlayerData.Instance.RoleID and #team.Members < QEND.TeamData.TEAM_MEMBER_MAX
end

-- Returns the actions for UIPeople, {"key of its text", function} each.
function Persons.Actions(playerId, playerName)
    local friends, team, guild = QEND.FriendData.Instance, QEND.TeamData.Instance, QEND.GuildData.Instance
    local list = {
        {"UI.People.Whisper", function() Persons.Whisper(playerId, playerName) end},
        {"UI.People.Write", function() Persons.WriteLetter(playerId, playerName) end},
        {"UI.Role.Look", function() Common.ShowOtherPlayer(playerId) end},
    }
    if friends:IsFriend(playerId) then
        table.insert(list, Persons.ConfirmedAction("UI.People.Unfriend", function()
            friends:SendRemoveRelationRequest(playerId, QEND.RelationType.RELATION_TYPE_FRIEND)
        end, playerName))
    elseif not friends:IsInBlackList(playerId) then
        table.insert(list, {"UI.People.Befriend", function() friends:SendAddFriendRequest(playerId) end})
    end
    if friends:IsInBlackList(playerId) then
        table.insert(list, {"UI.People.Forgive", function()
            friends:SendRemoveRelationRequest(playerId, QEND.RelationType.RELATION_TYPE_BLACK)
        end})
    else
        table.insert(list, Persons.ConfirmedAction("UI.People.Ignore", function() friends:SendAddBlackRequest(playerId) end, playerName))
    end
    -- The button for an invitation vanishes once the other player has joined. The invitations stand last, so that no
    -- other button moves under the finger.
    if guild.GuildID ~= 0 and not guild:IsInGuild(playerId) then
        table.insert(list, {"UI.People.InviteGuild", function() guild:SendInviteRequest(playerId) end})
    end
    if not team:IsInTeam(playerId) and Persons.CanInviteToTeam() then
        table.insert(list, {"UI.People.InviteTeam", function() team:SendInviteRequest(playerId, 0) end})
    end
    return list
end

-- Sends a request that empties a list of the game's data, and keeps the old list until the answer comes.
function Persons.RequestAgain(manager, listName, requestName)
    local oldList = table.move(manager[listName], 1, #manager[listName], 1, {})
    manager[requestName](manager)
    manager[listName] = oldList
end

-- Returns a player's name without his server, which the game server writes before it: "[12]Anna" is Anna.
function Persons.PlainName(name) return (QEND.PlayerData.GetPlayerName(name)) end

-- Returns a player's text for a label with markup, without "<". Names come from the server without it.
function Persons.EscapeMarkup(text) return (text:gsub("<", "‹")) end

return Persons
