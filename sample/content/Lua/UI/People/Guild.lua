-- The tab of UIPeople with the player's guild, or the guilds that he could join.
local OnEvent = require "Lua/OnEvent"
local Items = require "Lua/UI/Items"
local Persons = require "Lua/UI/People/Persons"
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local GameEvent, MyLoc, Pos = QEND.GameEvent, QEND.MyLoc, QEND.GuildPos

local guild, player = QEND.GuildData.Instance, QEND.PlayerData.Instance
local otherGuilds = {}  -- the entries for other guilds

local Guild = {title = "UI.People.Guild", emptyText = "UI.People.NoGuilds"}

-- The events about guilds have numbers in a row.
Guild.events = {}
for event = GameEvent.GE_GUILD_LIST, GameEvent.GE_GUILD_Reward do table.insert(Guild.events, event) end

local PlainName = Persons.PlainName

local function IsInGuild() return guild.GuildID ~= 0 end
local function HasPosition(pos) return IsInGuild() and guild.GuildInfo.Pos >= pos end
local function MayRule() return HasPosition(Pos.GUILD_POS_DEPUTE_MASTER) end
local function MayAdmit() return HasPosition(Pos.GUILD_POS_ELDER) end

Guild.field = {
    isFor = function() return not IsInGuild() or MayRule() end,
    hint = function() return IsInGuild() and "UI.People.NoticeHint" or "UI.People.FoundHint" end,
    button = function() return IsInGuild() and "UI.People.SetNotice" or "UI.People.FoundGuild" end,
    call = function(text)
        if IsInGuild() then return guild:SendChangeNoticeRequest(text) end
        return guild:SendCreateGuildRequest(text, "")
    end,
}

OnEvent(GameEvent.GE_GUILD_LIST, function(_, parameter)
    otherGuilds = {}
    for _, otherGuild in ipairs(parameter.objParameter) do
        table.insert(otherGuilds, {
            id = otherGuild.GuildId, name = PlainName(otherGuild.GuildName), guild = otherGuild,
            note = otherGuild.AppleFlag ~= 0 and MyLoc.Get("UI.People.Applied") or otherGuild.MemeCnt .. " / " .. otherGuild.ExtendNum,
        })
    end
end)
OnEvent(GameEvent.GE_CLEANUP_USER_DATA, function() otherGuilds = {} end)

-- Returns a listener that tells why the server has refused something, by the code of its answer. `ownTexts` has the
-- texts that differ from the usual ones, and one for 0 where nothing else shows that it is done.
local function RefusalListener(ownTexts)
    return function(_, parameter)
        local result = parameter.intParameter
        local textKey = ownTexts[result] or result > 0 and result <= 4 and "UI.People.Refused." .. result
        local lesson = result == 0 and t_guildlesson[parameter.intParameter1]
        local detail = lesson and table.concat(Items.GainTexts(lesson.gains), "  ") or t_guildcost.lesson
        if textKey then Common.ShowTips(MyLoc.Format(textKey, detail)) end
    end
end
local noOwnTexts, tooPoorText, highestText = {}, "UI.People.GuildTooPoor", "UI.People.Highest"
for event, ownTexts in pairs {
    [GameEvent.GE_GUILD_CREATE] = {[1] = "UI.Role.Refused"}, [GameEvent.GE_GUILD_QUIT] = noOwnTexts, [GameEvent.GE_GUILD_PRAY] = noOwnTexts,
    [GameEvent.GE_GUILD_CHANGE_POS] = noOwnTexts, [GameEvent.GE_GUILD_CHANGE_LEADER] = noOwnTexts, [GameEvent.GE_GUILD_AID_LEVEL_UP] = {[1] = highestText},
    [GameEvent.GE_GUILD_CREATE_ALLIANCE] = noOwnTexts, [GameEvent.GE_GUILD_LEVEL_UP] = {[0] = "UI.People.Grown", [1] = highestText, [3] = tooPoorText},
    [GameEvent.GE_GUILD_LEVEL_UP_SKILL] = {[0] = "UI.People.Taught", [3] = tooPoorText},
    [GameEvent.GE_GUILD_LEVEL_UP_MY_SKIL] = {[0] = "UI.People.Learned", [1] = "UI.People.GaveTooLittle"},
} do
    OnEvent(event, RefusalListener(ownTexts))
end

-- The player may change a name that was refused.
OnEvent(GameEvent.GE_GUILD_CREATE, function(_, parameter)
    if parameter.intParameter > 0 then Widgets.RestoreSent() end
end)

OnEvent(GameEvent.GE_GUILD_PRAY, function(_, parameter)
    if parameter.intParameter == 0 then Items.ShowRewardOf(t_guildpray[parameter.intParameter1]) end
end)

-- Only the list of members shows who has given something to the guild.
OnEvent(GameEvent.GE_GUILD_CONTRIBUTE, function() guild:SendQueryGuildMemberRequest() end)

-- Asks for the lists again while the panel is open. A player who has lost his guild or its ally looks for another one,
-- and a notice may be about a guild that has been founded, or has refused him.
local function RequestIfOpen()
    if QEND.MainPanelMgr.Instance:IsShow("UIPeople") then Guild.RequestData() end
end
for _, event in ipairs {
    GameEvent.GE_GUILD_QUIT, GameEvent.GE_GUILD_DISMISS, GameEvent.GE_GUILD_KICK_MEMBER, GameEvent.GE_GUILD_DISMISS_ALLIANCE,
    GameEvent.GE_NOTICE,
} do
    OnEvent(event, RequestIfOpen)
end
OnEvent(GameEvent.GE_CHAT_SYSTEM_NOTICE, function(_, notice)
    if notice then RequestIfOpen() end  -- else it is a line by the game itself, as for each item that he wins in a fight
end)
OnEvent(GameEvent.GE_GUILD_Reward, function(_, parameter)
    Common.ShowTips(MyLoc.Get(parameter.objParameter == 0 and "UI.People.Rewarded" or "UI.People.RewardedBefore"))
end)

-- Returns whether the player leads a guild that can still get an ally.
local function MayAlly() return IsInGuild() and guild.GuildInfo.Pos == Pos.GUILD_POS_MASTER and guild.GuildInfo.AllianceGuildId == 0 end

function Guild.List()
    if not IsInGuild() then return otherGuilds end
    local list = {}
    for _, applicant in ipairs(MayAdmit() and guild.ApplysList or {}) do
        table.insert(list, {id = applicant.Gid, name = PlainName(applicant.Name), applies = true, level = applicant.Level,
                            note = MyLoc.Get("UI.People.Applies")})
    end
    for _, otherGuild in ipairs(MayAlly() and guild.AllianceApplysList or {}) do
        table.insert(list, {id = otherGuild.Id, name = PlainName(otherGuild.Name), allies = true, level = otherGuild.Level,
                            note = MyLoc.Get("UI.People.WantsAlliance")})
    end
    for _, member in ipairs(guild.MemberList) do
        table.insert(list, {id = member.Gid, name = PlainName(member.Name), member = member, level = member.Level,
                            mark = member.Online ~= 1 and "· " or nil, note = MyLoc.Get("UI.People.Pos." .. member.Pos)})
    end
    local applicantIds = {}
    for _, entry in ipairs(list) do applicantIds[entry.id] = true end
    for _, otherGuild in ipairs(MayAlly() and otherGuilds or {}) do
        if not applicantIds[otherGuild.id] and otherGuild.id ~= guild.GuildID then table.insert(list, otherGuild) end
    end
    return list
end

local function AboutGuild(level, members, power, notice)
    local text = MyLoc.Format("UI.People.GuildIs", level, members, power)
    return notice ~= "" and text .. "\n" .. Persons.EscapeMarkup(notice) or text
end

-- Returns the text for what a guild's aid gives the player, or nil without aid. `key` is the text around it.
local function AboutAid(aid, key)
    local gains = aid and {{"Attack", aid.Att}, {"Defence", aid.Def}, {"MaxHP", aid.MaxHP}, {"DefenceIgnore", aid.SubDef}}
    return gains and MyLoc.Format(key, table.concat(Items.GainTexts(gains), "  "))
end

function Guild.heading()
    if not IsInGuild() then return end
    local ally = guild.GuildInfo.AllianceGuildId ~= 0 and guild.AllianceInfo
    return ally and MyLoc.Format("UI.People.Ally", guild.GuildName, PlainName(ally.GuildName)) or guild.GuildName
end

function Guild.About(entry)
    if entry and entry.guild then
        return AboutGuild(entry.guild.Level, entry.guild.MemeCnt, entry.guild.Power,
            MyLoc.Format("UI.People.LedBy", PlainName(entry.guild.GuildMasterName)))
    end
    if not IsInGuild() then return MyLoc.Format("UI.People.NoGuild", t_guildcost.found) end
    local info = guild.GuildInfo
    if not entry then
        local lines = {AboutGuild(info.Level, info.MemCnt, info.Power, guild.Notice),
                       MyLoc.Format("UI.People.Capital", ("%.0f"):format(info.Captial), info.Contribution)}
        local presentAid, offeredAid = AboutAid(guild.AidInfo, "UI.People.Aid"), AboutAid(guild.TempAidAttr, "UI.People.NewAid")
        if offeredAid then
            table.insert(lines, 1, offeredAid .. "\n" .. (presentAid or ""))  -- the player has to choose one of them
        else
            table.insert(lines, presentAid)
        end
        return table.concat(lines, "\n")
    end
    return MyLoc.Format("UI.Role.Level", entry.level) ..
        (entry.member and "\n" .. MyLoc.Format("UI.People.Gave", entry.member.AllContribute) or "")
end

-- The gold that the player gives to the guild at a time. It grows with what he has, so that he needn't touch the button
-- a hundred times.
local smallestGift = 50
local function GiftAmount()
    local gift = smallestGift
    while player.UnbindGold >= gift * 50 do gift = gift * 10 end
    return gift
end

-- Returns the first lesson of the guild for which `condition` returns true, or nil. The server's list has room for more
-- lessons than there are.
local function FindLesson(condition)
    for group, skill in ipairs(guild.GuildInfo.GuildSkillList) do
        if t_guildlesson[group] and condition(skill) then return group end
    end
end
local function LessonToLearn() return FindLesson(function(skill) return skill.SkillId < skill.OpenFlag end) end
local function LessonToTeach() return FindLesson(function(skill) return skill.OpenFlag < guild.GuildInfo.Level end) end

local function OwnActions()
    local gift = GiftAmount()
    local function Give() guild:SendContributeRequest(0, gift) end
    local actions = {
        {"UI.People.Give", function()
            if gift > smallestGift then return Common.Ask("UI.People.Gift", Give, gift) end
            Give()
        end, gift},
        {"UI.People.Pray", function()
            for prayer, row in ipairs(t_guildpray) do
                local function Pray() guild:SendPrayOPRequest(prayer) end
                local rewardText = Items.RewardText(Items.RewardForLevel(row.reward))
                -- On the highest level, experience brings nothing.
                if guild.PrayState[prayer] == 0 and rewardText ~= "" then
                    if row.price == 0 then return Pray() end
                    return Common.Ask("UI.People.Pray", Pray, row.price, rewardText)
                end
            end
            Common.ShowTips(MyLoc.Get("UI.People.Prayed"))
        end},
        {"UI.People.Learn", function()
            if LessonToLearn() then return guild:SendLevelUpMySkillRequest(LessonToLearn()) end
            local rulersText = LessonToTeach() and "UI.People.TeachFirst" or "UI.People.NothingToTeach"
            Common.ShowTips(MyLoc.Get(MayRule() and rulersText or "UI.People.NothingToLearn"))
        end},
        {"UI.People.Reward", function() guild:SendGuildReward() end},
    }
    if guild.TempAidAttr then
        table.insert(actions, {"UI.People.KeepAid", function() guild:SendAidOPRequest(1) end})
        table.insert(actions, {"UI.People.DropAid", function() guild:SendAidOPRequest(0) end})
    else
        table.insert(actions, {"UI.People.RefineAid", function() guild:SendAidBapRequest() end, t_guildcost.refineAid})
        table.insert(actions, Persons.ConfirmedAction("UI.People.RaiseAid", function() guild:SendAidLevelUpRequest() end,
            t_guildcost.raiseAid * (1 + (guild.AidInfo and guild.AidInfo.AidLevel or 0))))
    end
    if MayRule() then
        table.insert(actions, {"UI.People.Teach", function()
            if LessonToTeach() then return guild:SendLevelUpGuildSkillRequest(LessonToTeach()) end
            Common.ShowTips(MyLoc.Get("UI.People.NothingToTeach"))
        end, t_guildcost.teach or 200})
        table.insert(actions, {"UI.People.LevelUp", function() guild:SendLevelUpGuildRequest() end,
                               (t_guildcost.raise or 500) * guild.GuildInfo.Level})
        table.insert(actions, {guild.GuildInfo.Autoagree ~= 0 and "UI.People.Shut" or "UI.People.Open", function()
            guild:SendSetAutoVerifyRequest(guild.GuildInfo.Autoagree ~= 0 and 0 or 1, 1)
        end})
    end
    if guild.GuildInfo.Pos == Pos.GUILD_POS_MASTER then
        if guild.GuildInfo.AllianceGuildId ~= 0 then
            table.insert(actions, Persons.ConfirmedAction("UI.People.EndAlliance", function() guild:SendGuildAllianceRequest(0) end))
        end
        table.insert(actions, Persons.ConfirmedAction("UI.People.Dissolve", function() guild:SendDismissGuildRequest() end))
    else
        table.insert(actions, Persons.ConfirmedAction("UI.People.LeaveGuild", function() guild:SendQuitGuildRequest() end))
    end
    return actions
end

function Guild.Actions(entry)
    if entry and entry.guild and IsInGuild() then
        return {{"UI.People.AskAlliance", function() guild:SendGuildAllianceRequest(entry.id) end}}
    end
    if entry and entry.guild then
        return {{"UI.People.AskToJoin", function()
            guild:SendApplyGuildRequest(entry.id, 1)
            guild:SendGuildListRequest(1, 50, false)
        end}}
    end
    if not IsInGuild() then return {} end
    if not entry or entry.id == player.RoleID then return OwnActions() end
    if entry.allies then
        return {{"UI.People.Accept", function() guild:SendAllianceApplysVerifyRequest(0, {entry.id}) end},
                {"UI.People.Refuse", function() guild:SendAllianceApplysVerifyRequest(1, {entry.id}) end}}
    end
    if entry.applies then
        return {{"UI.People.Accept", function() guild:SendVerifyOneApplyRequest(0, entry.id) end},
                {"UI.People.Refuse", function() guild:SendVerifyOneApplyRequest(1, entry.id) end}}
    end
    local actions = Persons.Actions(entry.id, entry.name)
    if entry.member and guild.GuildInfo.Pos > entry.member.Pos and MayRule() then
        if entry.member.Pos + 1 < guild.GuildInfo.Pos then
            table.insert(actions, Persons.ConfirmedAction("UI.People.Raise", function() guild:SendChangePosRequest(entry.id, entry.member.Pos + 1) end, entry.name))
        end
        table.insert(actions, Persons.ConfirmedAction("UI.People.Fire", function() guild:SendKickMemeberRequest(entry.id) end, entry.name))
        if guild.GuildInfo.Pos == Pos.GUILD_POS_MASTER then
            table.insert(actions, Persons.ConfirmedAction("UI.People.Lead", function() guild:SendChangeLeaderRequest(entry.id) end, entry.name))
        end
    end
    return actions
end

-- Returns whether another player wants to join the guild, or another guild wants to be its ally.
function Guild.HasNews() return MayAdmit() and guild.GuildInfo.ApplyNum > 0 or MayAlly() and #guild.AllianceApplysList > 0 end

function Guild.RequestData()
    if IsInGuild() then
        guild:SendQueryGuildInfoRequest(0)
        guild:SendQueryApplyListRequest()
    end
    if MayAlly() then guild:SendQueryAllianceApplysRequest() end
    if not IsInGuild() or MayAlly() then guild:SendGuildListRequest(1, 50, false) end
end

return Guild
