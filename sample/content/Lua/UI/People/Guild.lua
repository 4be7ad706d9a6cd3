-- The tab of UIPeople with the player's guild, or the guilds that he could join.
local OnEvent = require "Lua/OnEvent"
local Items = require "Lua/UI/Items"
local Persons = require "Lua/UI/People/Persons"
local Shop = require "Lua/Model/Shop"
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local GameEvent, MyLoc, Pos = QEND.GameEvent, QEND.MyLoc, QEND.GuildPos

local guild, player = QEND.GuildData.Instance, QEND.PlayerData.Instance
local otherGuilds = {}  -- the entries for other guilds

local Guild = {title = "UI.People.Guild", emptyText = "UI.People.NoGuilds"}

-- The events about guilds have numbers in a row.
Guild.events = {}
for event = GameEvent.GE_GUILD_LIST, GameEvent.GE_GUILD_Reward do table.insert(Guild.events, event) end
table.insert(Guild.events, GameEvent.GE_PLAYER_CURRENCY)  -- the buttons show what he can pay

local PlainName = Persons.PlainName

-- Returns a price, or the day's gold, from t_guildcost. For columns that a world leaves out, the server has the same
-- defaults.
local defaultCosts = {raise = 500, teach = 200, daily = 20}
local function Cost(column) return t_guildcost[column] or defaultCosts[column] or 0 end

local highestLevel = 5  -- of a guild and of a member's aid; the server raises neither any further

local function IsInGuild() return guild.GuildID ~= 0 end
local function HasPosition(pos) return IsInGuild() and guild.GuildInfo.Pos >= pos end
local function MayRule() return HasPosition(Pos.GUILD_POS_DEPUTE_MASTER) end
local function MayAdmit() return HasPosition(Pos.GUILD_POS_ELDER) end

Guild.field = {
    isFor = function() return not IsInGuild() or MayRule() end,
    hint = function() return IsInGuild() and "UI.People.NoticeHint" or "UI.People.FoundHint" end,
    button = function() return IsInGuild() and "UI.People.SetNotice" or "UI.People.FoundGuild" end,
    price = function() return not IsInGuild() and Cost("found") or nil end,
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

-- The preference with the day on which this role was last told that it has the day's gold: the server tells it only when
-- the player asks for more.
local goldDayKey = "GUILD_GOLD_DAY"
local function Today() return QEND.UiUtil.GetNowTimeStamp() // (24 * 60 * 60) end

OnEvent(GameEvent.GE_CLEANUP_USER_DATA, function() otherGuilds = {} end)

-- Returns a listener that tells why the server has refused something, by the code of its answer. `ownTexts` has the
-- texts that differ from the usual ones, and one for 0 where nothing else shows that it is done.
local function RefusalListener(ownTexts)
    return function(_, parameter)
        local result = parameter.intParameter
        local textKey = ownTexts[result] or result > 0 and result <= 4 and "UI.People.Refused." .. result
        local lesson = result == 0 and t_guildlesson[parameter.intParameter1]
        local detail = lesson and table.concat(Items.GainTexts(lesson.gains), "  ") or Cost("lesson")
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
    QEND.RoleUtility.SetInt(goldDayKey, Today())
    Common.ShowTips(MyLoc.Get(parameter.objParameter == 0 and "UI.People.Rewarded" or "UI.People.RewardedBefore"))
end)

-- Returns whether the player leads a guild that can still get an ally.
local function MayAlly() return IsInGuild() and guild.GuildInfo.Pos == Pos.GUILD_POS_MASTER and guild.GuildInfo.AllianceGuildId == 0 end

function Guild.List()
    if not IsInGuild() then return otherGuilds end
    local list = {{id = 0, name = guild.GuildName, note = MyLoc.Get("UI.People.YourGuild"), isTab = true}}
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

function Guild.heading()
    if not IsInGuild() then return end
    local ally = guild.GuildInfo.AllianceGuildId ~= 0 and guild.AllianceInfo
    return ally and MyLoc.Format("UI.People.Ally", guild.GuildName, PlainName(ally.GuildName)) or guild.GuildName
end

function Guild.About(entry)
    local otherGuild = entry and entry.guild
    if otherGuild then
        return MyLoc.Format("UI.People.GuildIs", otherGuild.Level, otherGuild.MemeCnt, otherGuild.Power) .. "\n" ..
            Persons.EscapeMarkup(MyLoc.Format("UI.People.LedBy", PlainName(otherGuild.GuildMasterName)))
    end
    if not IsInGuild() then return MyLoc.Get("UI.People.GuildGives") .. "\n" .. MyLoc.Format("UI.People.NoGuild", Cost("found")) end
    if entry then
        return MyLoc.Format("UI.Role.Level", entry.level) ..
            (entry.member and "\n" .. MyLoc.Format("UI.People.Gave", entry.member.AllContribute) or "")
    end
    local info = guild.GuildInfo
    local lines = {MyLoc.Format("UI.People.GuildIs", info.Level, info.MemCnt, info.Power)}
    -- Two lines are in view: what the player can spend, and the notice if there is one.
    table.insert(lines, guild.Notice == "" and 2 or 1, MyLoc.Format("UI.People.Capital", ("%.0f"):format(info.Captial), info.Contribution))
    if guild.Notice ~= "" then table.insert(lines, 2, ("<color=#F3DFA8>%s</color>"):format(Persons.EscapeMarkup(guild.Notice))) end
    return table.concat(lines, "\n")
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

-- Returns the first prayer that is still possible today, its price and its reward as text, or nil.
local function NextPrayer()
    for prayer, row in ipairs(t_guildpray) do
        local rewardText = Items.RewardText(Items.RewardForLevel(row.reward))
        -- On the highest level, experience brings nothing.
        if guild.PrayState[prayer] == 0 and rewardText ~= "" then return prayer, row.price, rewardText end
    end
end

-- Returns a text for the gains, two on each line. No line ends inside one of them.
local function GainText(gains)
    local text = ""
    for number, gain in ipairs(Items.GainTexts(gains)) do
        local separator = number == 1 and "" or number % 2 == 1 and "\n" or "  "
        text = text .. separator .. gain:gsub(" ", "\u{A0}")
    end
    return text
end

-- The attributes of the guild's aid, and the fields that hold them.
local aidFields = {{"Attack", "Att"}, {"Defence", "Def"}, {"MaxHP", "MaxHP"}, {"DefenceIgnore", "SubDef"}}

-- Returns the text for what this aid gives the player, or nil without aid. `textKey` is the text around it.
local function AidText(aid, textKey)
    local gains = {}
    for _, field in ipairs(aidFields) do
        if aid and aid[field[2]] > 0 then table.insert(gains, {field[1], aid[field[2]]}) end
    end
    return #gains > 0 and MyLoc.Format(textKey, GainText(gains)) or nil
end

-- Returns the aid that the guild offers, or nil. A server may send an empty one.
local function OfferedAid() return AidText(guild.TempAidAttr, "UI.People.NewAid") and guild.TempAidAttr end

-- Returns the text with each attribute's value now and in the offered aid, or nil without an offer.
local function OfferText()
    local offer = OfferedAid()
    if not offer then return end
    local changes = {}
    for _, field in ipairs(aidFields) do
        local present, offered = guild.AidInfo and guild.AidInfo[field[2]] or 0, offer[field[2]]
        local colour = offered > present and "8FE388" or offered < present and "FF7A66" or "E4EAEF"
        table.insert(changes, ("%s  %d → <color=#%s>%d</color>"):format(MyLoc.Get("UI.Attribute." .. field[1]), present, colour, offered))
    end
    local gap = "     "
    return table.concat({MyLoc.Get("UI.People.NowAndOffered"), changes[1] .. gap .. changes[2], changes[3] .. gap .. changes[4]}, "\n")
end

-- Asks whether the player wants the offered aid or keeps his own. The question closes when there is no such offer any more.
local function AskAboutOffer()
    local text = OfferText()
    if not text then return end
    local function Answer(operation)
        return function()
            guild:SendAidOPRequest(operation)
            QEND.CoreEntry.gEventMgr:TriggerEvent(GameEvent.GE_GUILD_AID_INFO)  -- the server's own may come late or never
        end
    end
    Common.ShowTipDlg(MyLoc.Get("UI.People.Offer"), text, Answer(1), Answer(0), "UI.People.KeepAid", "UI.People.DropAid",
                      function() return OfferText() == text end, true)
end

-- The question comes up by itself only for the offer that the player has just paid for. Any other waits on its line.
local isOfferExpected = false
OnEvent(GameEvent.GE_GUILD_AID_BAP, function()
    local panels = QEND.MainPanelMgr.Instance
    if isOfferExpected and panels:IsShow("UIPeople") and not panels:IsShow("UICommonTk") then AskAboutOffer() end
    isOfferExpected = false
end)

-- Adds a price to an action. If `funds` are too low for it, `tooPoorKey` is the text that says so.
local function WithPrice(action, price, funds, tooPoorKey)
    action.price = price
    if funds < price and not action.isDone then action.isRefused, action.hint = true, MyLoc.Get(tooPoorKey) end
    return action
end
local function PaidByPlayer(action, price) return WithPrice(action, price, Shop.PlayerGold(), "UI.People.Refused.3") end
local function PaidByGuild(action, price) return WithPrice(action, price, guild.GuildInfo.Captial, "UI.People.GuildLacks") end

-- Returns the action, or one that only tells that the highest level is reached.
local function UnlessHighest(isHighest, action)
    if not isHighest then return action end
    local text = MyLoc.Get(highestText)
    return {action[1], function() Common.ShowTips(text) end, isDone = true, hint = text}
end

-- Returns whether the guild can't get any further lesson.
local function HasAllLessons() return guild.GuildInfo.Level >= highestLevel and not LessonToTeach() end

-- Each of these functions returns the actions of a page.

local function TodaysActions()
    local hasCollected = QEND.RoleUtility.GetInt(goldDayKey, 0) == Today()
    local prayer, prayerPrice, prayerReward = NextPrayer()
    local gift = GiftAmount()
    local function Give() guild:SendContributeRequest(0, gift) end
    local pray = {"UI.People.Pray", function()
        if not prayer then return Common.ShowTips(MyLoc.Get("UI.People.Prayed")) end
        local function Pray() guild:SendPrayOPRequest(prayer) end
        if prayerPrice == 0 then return Pray() end
        Common.Ask("UI.People.Pray", Pray, prayerPrice, prayerReward)
    end, gain = prayerReward, isDone = not prayer, hasNews = prayerPrice == 0,
        hint = MyLoc.Get(not prayer and "UI.People.Prayed" or prayerPrice == 0 and "UI.People.FreeOnceADay" or "UI.People.PrayAgain")}
    return {
        -- He can always ask: the preference may be that of a role on another server, which has the same id.
        {"UI.People.Reward", function() guild:SendGuildReward() end, isDone = hasCollected,
         gain = MyLoc.Format("UI.Reward.Gold", Cost("daily") * guild.GuildInfo.Level * player.BaseAttr.Level),
         hint = MyLoc.Get(hasCollected and "UI.People.Collected" or "UI.People.FreeOnceADay")},
        (prayerPrice or 0) > 0 and PaidByPlayer(pray, prayerPrice) or pray,
        PaidByPlayer({"UI.People.Give", function()
            if gift > smallestGift then return Common.Ask("UI.People.Gift", Give, gift) end
            Give()
        end, gain = MyLoc.Format("UI.People.GiveGain", gift), hint = MyLoc.Get(gift > smallestGift and "UI.People.GiveMore" or "UI.People.GiveHint")}, gift),
    }
end

local function TrainingActions()
    local lesson, price = LessonToLearn(), Cost("lesson")
    local learn = {"UI.People.Learn"}
    if lesson then
        learn[2] = function() guild:SendLevelUpMySkillRequest(lesson) end
        learn.gain = GainText(t_guildlesson[lesson].gains)
        learn.isRefused = guild.GuildInfo.Contribution < price
        learn.hasNews = not learn.isRefused
        learn.hint = MyLoc.Format(learn.isRefused and "UI.People.LearnLacks" or "UI.People.LearnHint", price)
    else
        local rulersText = LessonToTeach() and "UI.People.TeachFirst" or "UI.People.NothingToTeach"
        learn.isRefused, learn.hint = true, MyLoc.Get(MayRule() and rulersText or "UI.People.NothingToLearn")
        learn[2] = function() Common.ShowTips(learn.hint) end
    end
    local hasOffer, aidLevel = OfferedAid() ~= nil, guild.AidInfo and guild.AidInfo.AidLevel or 0
    local refine = {"UI.People.RefineAid", function()
        if OfferedAid() then return AskAboutOffer() end  -- a new one would take its place
        isOfferExpected = true
        guild:SendAidBapRequest()
    end, gain = AidText(guild.AidInfo, "UI.People.Aid") or MyLoc.Get("UI.People.NoAid"), isDone = hasOffer,
        hint = MyLoc.Get(hasOffer and "UI.People.AnswerFirst" or "UI.People.RefineHint")}
    local raisePrice = Cost("raiseAid") * (1 + aidLevel)
    local raise = Persons.ConfirmedAction("UI.People.RaiseAid", function() guild:SendAidLevelUpRequest() end, raisePrice)
    raise.gain, raise.hint = MyLoc.Format("UI.People.AidLevel", aidLevel + 1), MyLoc.Get("UI.People.RaiseHint")
    return {UnlessHighest(not lesson and HasAllLessons(), learn), PaidByPlayer(refine, Cost("refineAid")),
            UnlessHighest(aidLevel >= highestLevel, PaidByPlayer(raise, raisePrice))}
end

local function LeadersActions()
    local lesson, level, isOpen = LessonToTeach(), guild.GuildInfo.Level, guild.GuildInfo.Autoagree ~= 0
    local teach = {"UI.People.Teach", function()
        if lesson then return guild:SendLevelUpGuildSkillRequest(lesson) end
        Common.ShowTips(MyLoc.Get("UI.People.NothingToTeach"))
    end, gain = lesson and MyLoc.Format("UI.People.TeachGain", GainText(t_guildlesson[lesson].gains)),
        isDone = not lesson, hint = MyLoc.Get(lesson and "UI.People.GuildPays" or "UI.People.NothingToTeach")}
    -- Returns the action that lets everybody join at once (1), or only those whom the guild accepts (0).
    local function SetEntry(textKey, isPresent, autoAgree)
        return {textKey, function() guild:SendSetAutoVerifyRequest(autoAgree, 1) end, isDone = isPresent, isGolden = false,
                gain = MyLoc.Get(textKey .. "Gain"), hint = isPresent and MyLoc.Get("UI.People.Present") or nil}
    end
    return {
        UnlessHighest(HasAllLessons(), PaidByGuild(teach, Cost("teach"))),
        UnlessHighest(level >= highestLevel, PaidByGuild({
            "UI.People.LevelUp", function() guild:SendLevelUpGuildRequest() end,
            gain = MyLoc.Format("UI.People.LevelUpGain", level + 1), hint = MyLoc.Get("UI.People.GuildPays"),
        }, Cost("raise") * level)),
        SetEntry("UI.People.Open", isOpen, 1),
        SetEntry("UI.People.Shut", not isOpen, 0),
    }
end

local function LeavingActions()
    local isMaster = guild.GuildInfo.Pos == Pos.GUILD_POS_MASTER
    local leave = isMaster and Persons.ConfirmedAction("UI.People.Dissolve", function() guild:SendDismissGuildRequest() end)
        or Persons.ConfirmedAction("UI.People.LeaveGuild", function() guild:SendQuitGuildRequest() end)
    leave.hint, leave.isGolden = MyLoc.Get(leave[1] .. "Hint"), false
    if not isMaster or guild.GuildInfo.AllianceGuildId == 0 then return {leave} end
    local endAlliance = Persons.ConfirmedAction("UI.People.EndAlliance", function() guild:SendGuildAllianceRequest(0) end)
    endAlliance.hint, endAlliance.isGolden = Guild.heading(), false
    return {leave, endAlliance}
end

-- Returns the player's own actions in his guild, each with its page.
local function OwnActions()
    local actions = {}
    local function Add(page, pageActions)
        for _, action in ipairs(pageActions) do
            action.page = page
            table.insert(actions, action)
        end
    end
    Add("UI.People.Today", TodaysActions())
    Add("UI.People.Training", TrainingActions())
    if MayRule() then Add("UI.People.Leading", LeadersActions()) end
    Add("UI.People.Leaving", LeavingActions())
    -- The button for an offered aid stands last, so that no other button changes its place when an offer comes.
    if OfferedAid() then
        Add("UI.People.Training", {{"UI.People.SeeOffer", AskAboutOffer, gain = AidText(OfferedAid(), "UI.People.NewAid"), hasNews = true}})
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
        end, isGolden = true, isDone = entry.guild.AppleFlag ~= 0}}
    end
    if not IsInGuild() then return {} end
    if not entry or entry.id == player.RoleID then return OwnActions() end
    if entry.allies then
        return {{"UI.People.Accept", function() guild:SendAllianceApplysVerifyRequest(0, {entry.id}) end, isGolden = true},
                {"UI.People.Refuse", function() guild:SendAllianceApplysVerifyRequest(1, {entry.id}) end}}
    end
    if entry.applies then
        return {{"UI.People.Accept", function() guild:SendVerifyOneApplyRequest(0, entry.id) end, isGolden = true},
                {"UI.People.Refuse", function() guild:SendVerifyOneApplyRequest(1, entry.id) end}}
    end
    local actions = Persons.Actions(entry.id, entry.name)
    if entry.member and guild.GuildInfo.Pos > entry.member.Pos and MayRule() then
        -- "Remove" and "Make leader" follow the three buttons that never vanish: neither comes where the player has just touched
        -- another one.
        table.insert(actions, 4, Persons.ConfirmedAction("UI.People.Expel", function() guild:SendKickMemeberRequest(entry.id) end, entry.name))
        if guild.GuildInfo.Pos == Pos.GUILD_POS_MASTER then
            table.insert(actions, 5, Persons.ConfirmedAction("UI.People.Lead", function() guild:SendChangeLeaderRequest(entry.id) end, entry.name))
        end
        if entry.member.Pos + 1 < guild.GuildInfo.Pos then
            table.insert(actions, Persons.ConfirmedAction("UI.People.Raise", function() guild:SendChangePosRequest(entry.id, entry.member.Pos + 1) end, entry.name))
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
