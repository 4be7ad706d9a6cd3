-- The tab of UIPeople with the player's friends, and others whom he may get to know.
local OnEvent = require "Lua/OnEvent"
local Persons = require "Lua/UI/People/Persons"
local QEND = Native.QEND
local GameEvent, MyLoc, Relation = QEND.GameEvent, QEND.MyLoc, QEND.RelationType

local friends = QEND.FriendData.Instance

local Friends = {
    title = "UI.People.Friends",
    emptyText = "UI.People.NoFriends",
    events = {
        GameEvent.GE_FRIEND_INFO, GameEvent.GE_FRIEND_REMOVE_RELATION, GameEvent.GE_FRIEND_ONLINE_STATUS,
        GameEvent.GE_FRIEND_RECOMMEND_LIST, GameEvent.GE_FRIEND_FIND, GameEvent.GE_FRIEND_HAVE_REWARD, GameEvent.GE_FRIEND_GET_REWARD,
    },
    field = {
        hint = function() return "UI.People.FindHint" end,
        button = function() return "UI.People.Find" end,
        call = function(name) return friends:SendFindRequest(name) end,
    },
}

local PlainName = Persons.PlainName

-- The player who was touched last, on the map or by his name in the chat. The next role has met nobody yet.
local metPlayer
OnEvent(GameEvent.GE_CLEANUP_USER_DATA, function() metPlayer = nil end)

function Friends.Meet(id, name, level) metPlayer = {id = id, name = name, level = level} end

function Friends.List()
    local list, entriesById = {}, {}
    -- Adds a player to the list. One who is in the list already keeps his place and his note.
    local function Add(id, name, level, note)
        if id == 0 then return end
        if not entriesById[id] then
            entriesById[id] = {id = id, name = PlainName(name)}
            table.insert(list, entriesById[id])
        end
        entriesById[id].level = level  -- what is known from the touch may be old
        entriesById[id].note = entriesById[id].note or note and MyLoc.Get(note)
    end
    if metPlayer then Add(metPlayer.id, metPlayer.name, metPlayer.level) end
    local found = friends.FindRole
    Add(found.ID, found.Name, found.Level)
    for _, friend in ipairs(friends.FriendList) do
        Add(friend.RoleID, friend.RoleName, friend.Level, friend.OnlineStatus == 0 and "UI.People.Here" or "UI.People.Away")
    end
    for _, other in ipairs(friends.BlackList) do Add(other.RoleID, other.RoleName, other.Level, "UI.People.Ignored") end
    for _, enemy in ipairs(friends.EnemyList) do Add(enemy.RoleID, enemy.RoleName, enemy.Level, "UI.People.Enemy") end
    for _, other in ipairs(friends.RecommendList) do Add(other.RoleID, other.RoleName, other.Level, "UI.People.Around") end
    return list
end

-- Returns the text about the gold that waits for the player. It names the first friends who bring him some: a message has
-- no room for more.
local function GoldText()
    local names, isNamed, mostBytes = "", {}, 60
    for _, friend in ipairs(friends.HaveReward) do
        local name = PlainName(friend.Name)
        if not isNamed[name] then
            local longer = names == "" and name or names .. ", " .. name
            if names ~= "" and #longer > mostBytes then
                names = names .. " …"
                break
            end
            names, isNamed[name] = longer, true
        end
    end
    return MyLoc.Format("UI.People.Rewards", names)
end

function Friends.About(entry)
    if not entry then
        local list = friends.FriendList
        local text = MyLoc.Format("UI.People.Count", #list, QEND.FriendData.GetOnlineNumber(list))
        return #friends.HaveReward > 0 and text .. "\n" .. GoldText() or text
    end
    local lines = {MyLoc.Format("UI.Role.Level", entry.level)}
    if entry.note then table.insert(lines, entry.note) end
    local relation = friends:GetRelation(entry.id)
    if relation then
        if relation.GuildName ~= "" then table.insert(lines, MyLoc.Format("UI.People.OfGuild", relation.GuildName)) end
        if t_map[relation.MapID] then table.insert(lines, t_map[relation.MapID].name) end
    end
    return table.concat(lines, "\n")
end

function Friends.Actions(entry)
    local actions = entry and Persons.Actions(entry.id, entry.name) or {}
    if #friends.HaveReward > 0 then
        table.insert(actions, {"UI.People.TakeReward", function()
            Common.ShowTips(GoldText())
            friends:SendGetRewardRequest()
        end, isGolden = true})
    end
    return actions
end

function Friends.HasNews() return #friends.HaveReward > 0 end

function Friends.RequestData()
    friends:SendFriendInfoRequest()
    friends:SendAskRecommendListRequest()
end

function Friends.RequestNearby() Persons.RequestAgain(friends, "RecommendList", "SendAskRecommendListRequest") end

return Friends
