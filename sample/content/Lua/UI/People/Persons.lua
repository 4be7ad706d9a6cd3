-- The actions with another player, wherever the player meets him: in a list, or by a touch on his name in the chat.
local QEND = Native.QEND
local panels = QEND.MainPanelMgr.Instance

local Persons = {}

function Persons.Whisper(id, name)
    panels:ShowDialog("UIChat"):GetEnvTable().TalkTo(id, name)
end

function Persons.WriteLetter(id, name)
    panels:ShowDialog("UILetter"):GetEnvTable().WriteTo(id, name)
end

-- Returns an action for UIPeople that can't be taken back: the player is asked before. `about` goes into the question.
function Persons.ConfirmedAction(key, call, about)
    return {key, function() Common.Ask(key, call, about) end}
end

-- Returns the actions for UIPeople, {"key of its text", function} each.
function Persons.Actions(id, name)
    local friends, team, guild = QEND.FriendData.Instance, QEND.TeamData.Instance, QEND.GuildData.Instance
    local list = {
        {"UI.People.Whisper", function() Persons.Whisper(id, name) end},
        {"UI.People.Write", function() Persons.WriteLetter(id, name) end},
        {"UI.Role.Look", function() Common.ShowOtherPlayer(id) end},
    }
    if friends:IsFriend(id) then
        table.insert(list, Persons.ConfirmedAction("UI.People.Unfriend", function()
            friends:SendRemoveRelationRequest(id, QEND.RelationType.RELATION_TYPE_FRIEND)
        end, name))
    elseif not friends:IsInBlackList(id) then
        table.insert(list, {"UI.People.Befriend", function() friends:SendAddFriendRequest(id) end})
    end
    if friends:IsInBlackList(id) then
        table.insert(list, {"UI.People.Forgive", function()
            friends:SendRemoveRelationRequest(id, QEND.RelationType.RELATION_TYPE_BLACK)
        end})
    else
        table.insert(list, Persons.ConfirmedAction("UI.People.Ignore", function() friends:SendAddBlackRequest(id) end, name))
    end
    -- The button for an invitation vanishes once the other player has joined. The invitations stand last, so that no
    -- other button moves under the finger.
    if guild.GuildID ~= 0 and not guild:IsInGuild(id) then
        table.insert(list, {"UI.People.InviteGuild", function() guild:SendInviteRequest(id) end})
    end
    if not team:IsInTeam(id) then
        table.insert(list, {"UI.People.InviteTeam", function() team:SendInviteRequest(id, 0) end})
    end
    return list
end

-- Sends a request that empties a list of the game's data, and keeps the old list until the answer comes.
function Persons.RequestAgain(data, list, request)
    local before = table.move(data[list], 1, #data[list], 1, {})
    data[request](data)
    data[list] = before
end

-- Returns a player's name without his server, which the game server writes before it: "[12]Anna" is Anna.
function Persons.PlainName(name) return (QEND.PlayerData.GetPlayerName(name)) end

-- Returns a player's text for a label with markup, without "<". Names come from the server without it.
function Persons.EscapeMarkup(text) return (text:gsub("<", "‹")) end

return Persons
