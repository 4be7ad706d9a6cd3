-- Everything that the player trains, in the order in which UIGrowth shows it. Prices, pictures and gains stand in
-- t_growth, and the game's managers keep the server's answers. A row of `Growth.rows` has
--  name  its key in t_growth and, after "UI.Growth.", that of its text
--  stepsDone()  returns how many steps he has done
--  train()  asks the server for the next step
-- and these, where the row needs them:
--  opens  the function of the game (FunctionType) that has to be open for it; default: `opens` in t_growth
--  tab  the tab of the window that shows it: 2 for the hero himself, 3 for looks, 4 for crowns; default: 1, mount and gear
--  aboutText()  returns a sentence that tells what it is; default: the text after "UI.Growth.About."
--  verb  the text of the button for a step that he pays for; default: "UI.Growth.Train"
--  stepText()  returns a text that is shown in place of the number of steps
--  progress()  returns how much he has for the next step, and how much that takes
--  gains()  returns what the next step gives, if t_growth doesn't tell
--  givesOne()  returns whether he gets only one of these gains
--  buttonText()  returns the text of the button when a touch does something else than train, or nil
--  warning()  returns a text that is shown below that button, or nil
--  hasGains()  returns whether he has these gains already, so that nothing stands out
--  isFree()  for steps that cost nothing: returns whether he can do one now
--  points()  returns how many points he has for such steps; the button shows them with `pointsText`
--  needText  the text for what he has to do before
-- Texts are keys of Localization_ui.csv, but for those of `stepText` and `aboutText`.
local OnEvent = require "Lua/OnEvent"
local Travel = require "Lua/Travel"
local QEND = Native.QEND
local GameEvent, MyLoc = QEND.GameEvent, QEND.MyLoc
local player = QEND.PlayerData.Instance

local starsOfStage = 5  -- stars that a mount gets before it becomes the next mount
local putOn, takeOff = 1, 0
local mountPillType = QEND.AttrDanEnumType.Ride
local investPoints, promoteRank = 1, 2
local heroTab, looksTab, crownsTab = 2, 3, 4

local function RealmPoints() return player.JingJieData:GetAllPoint(1) - player.JingJieData:GetUsedPoint(1) end
local function RealmRow(node)
    return {
        name = "realm" .. node, tab = heroTab, points = RealmPoints, pointsText = "UI.Growth.OnePoint", needText = "UI.Growth.RealmPoints",
        aboutText = function() return MyLoc.Get("UI.Growth.About.realm") end, isFree = function() return RealmPoints() > 0 end,
        stepsDone = function() return player.JingJieData:GetPoint(node) end,
        train = function() player.JingJieData:SendSavePoint(node, player.JingJieData:GetPoint(node) + 1) end,
    }
end

-- The player puts the points that he has earned into the next rank. When that has enough of them, he can take it.
local function RankPointsNeeded() return t_growth.rank.points * (player.mTitleMgr.info and player.mTitleMgr.info.id or 1) end
local function RankPoints() return player.mTitleMgr.info and player.mTitleMgr.curContValue or 0 end
local function HasRankPoints() return player.mTitleMgr.info ~= nil and player.mTitleMgr.info.val >= RankPointsNeeded() end

-- Returns the row for a crown. The player wins it from its boss. Then a touch chooses one of its gifts, and each
-- further touch the next one.
local function CrownRow(id)
    local crowns, gifts = player.CrownData, (t_growth["crown" .. id] or {}).gifts
    local wonState, wornState, fightableState = QEND.CROWNSTATE.FIGHT, QEND.CROWNSTATE.GAINED, QEND.CROWNSTATE.PROCESS
    local buttons = {[fightableState] = "UI.Growth.CrownFight", [wonState] = "UI.Growth.CrownGift", [wornState] = "UI.Growth.CrownOther"}
    local function CrownState() return crowns:GetCrwonState(id) end
    local function Boss() return t_monster[t_crownboss[id].bossId] end
    -- A fight costs nothing, but isn't worth a try before he has the level of the boss.
    local function CanWin() return CrownState() == fightableState and Boss().level <= player.BaseAttr.Level end
    return {
        name = t_crownboss[id] and "crown" .. id, tab = crownsTab, stepsDone = CrownState, stepText = function() return MyLoc.Get("UI.Growth.Crown." .. CrownState()) end,
        aboutText = function()
            if CrownState() ~= fightableState then return MyLoc.Get("UI.Growth.About.crown") end
            return MyLoc.Format("UI.Growth.About.crownBoss", Boss().name, Boss().level)
        end,
        gains = function()
            local choices = {}
            for _, gift in ipairs(gifts) do table.insert(choices, gift[1]) end
            return gifts[crowns:GetCrownSkill(id)] or choices
        end,
        givesOne = function() return crowns:GetCrownSkill(id) == 0 end,
        buttonText = function() return buttons[CrownState()] end, needText = "UI.Growth.CrownLacks",
        hasGains = function() return CrownState() == wornState end,
        isFree = function() return CrownState() == wonState or CanWin() end,
        warning = function() return CrownState() == fightableState and not CanWin() and "UI.Growth.CrownRisk" or nil end,
        train = function()
            if CrownState() == fightableState then
                if not Travel.CheckMayLeave() then return end
                require("Lua/Model/QuestRun").End()
                Travel.ExpectAnswer()
                return crowns:ReqCrownFightEnter(id)
            end
            crowns:ReqwCrownSkillUp(id, crowns:GetCrownSkill(id) % math.max(#gifts, 1) + 1)
        end,
    }
end

-- Returns the next look after `current` that this level allows, or nil if there is no other.
local function NextLook(looks, level, current)
    for step = 1, #looks do
        local look = (current + step - 1) % #looks + 1
        if level >= looks[look] and look ~= current then return look end
    end
end
local function NextWeapon()
    return NextLook(t_growth.weaponLook.looks, player.mShenBingMgr.info and player.mShenBingMgr.info.level or 0, player.ShenBingId)
end
local function WornCloak() return player.mShieldMgr.info and player.mShieldMgr.info.useLevel or 0 end
local function NextCloak() return NextLook(t_growth.cloakLook.looks, player.mShieldMgr.curId, WornCloak()) end

-- Returns the mount after the one that the player rides now, or nil if he has no other. Mounts that he has only for a
-- time count, too.
local function NextMount()
    local rideData, mounts = player.RideData, {}
    for id = 1, rideData.Stage do table.insert(mounts, id) end
    for id in pairs(rideData.FeatureRides) do table.insert(mounts, id) end
    for index, id in ipairs(mounts) do
        if id == rideData.RideID then return #mounts > 1 and mounts[index % #mounts + 1] or nil end
    end
    return mounts[1]
end

local function MinutesLeft(lentMount) return math.max(1, math.floor((lentMount.Time - QEND.UiUtil.GetNowTimeStamp()) / 60 + 0.5)) end
local function MountName()
    local rideData = player.RideData
    local row, lentMount = t_horse[rideData.RideID] or t_horseskn[rideData.RideID], rideData:GetFeatureRideInfo(rideData.RideID)
    if not row then return "" end
    if not lentMount then return row.name end
    return ("%s (%s)"):format(row.name, MyLoc.Format("UI.Ride.Minutes", MinutesLeft(lentMount)))
end

local activatedState, sentOutState = 1, 2
local function Companion() return player.BeautyWomanMgr:GetBeautyWoman(1) end

local function HasFashion() return player.FashionData:GetFashionInfo(1) ~= nil end

-- The texts for the results with which the server refuses a step. `resultReaders` has, for each event, the function
-- that reads the result.
local refusals = {[-1] = "UI.Growth.Refused", [-2] = "UI.Growth.Done", [-3] = "UI.Growth.TooEarly", [-4] = "UI.Growth.None"}
local function ResultOfEvent(parameter) return parameter.intParameter end
local function ResultOfRecord(parameter) return parameter.msgParameter.result end
local resultReaders = {
    [GameEvent.GE_RIDE_LEVEL_UP] = ResultOfEvent, [GameEvent.GE_FASHION_DRESS] = ResultOfEvent, [GameEvent.GE_JINGJIE_SAVE] = ResultOfEvent,
    [GameEvent.GE_SC_CROWNSKILLUP] = ResultOfEvent, [GameEvent.GE_SC_MagicWeaponLevelUp] = ResultOfRecord,
    [GameEvent.GE_SC_PiFengLevelUp] = ResultOfRecord, [GameEvent.GE_OpenNode] = ResultOfRecord, [GameEvent.GE_SC_MAGICKEYSTARLEVELUP] = ResultOfRecord,
    [GameEvent.GE_SC_GuanZhiLevelUp] = ResultOfRecord, [GameEvent.GE_HONGYANFIGHT] = function(parameter) return parameter.msgParameter.Result end,
    [GameEvent.GE_HONGYANACT] = function(parameter) return parameter.msgParameter.Result end,
    [GameEvent.GE_SC_USE_ATTR_DAN] = function(parameter) return parameter.msgParameter.Result end,
}
for event, ReadResult in pairs(resultReaders) do
    OnEvent(event, function(_, parameter)
        local result = ReadResult(parameter)
        if result ~= 0 then Common.ShowTips(MyLoc.Get(refusals[result] or refusals[-4])) end
    end)
end

-- Asks for the points of the realm, as each of its levels gives one more.
local function RequestRealmPoints() QEND.NetLogicGame.Instance:SendReqDianfengInfo() end
OnEvent(GameEvent.GE_PLAYER_JINGJIE_LV, RequestRealmPoints)

-- Asks for the points of the rank, which quests earn.
local function RequestRankPoints() player.mTitleMgr:Send_CS_GuanZhiInfo() end
for _, event in ipairs {GameEvent.GE_PLAYER_INFO, GameEvent.GE_CC_QuestRewardResult} do OnEvent(event, RequestRankPoints) end

-- Completes a row that only changes how the player looks: it costs nothing and gives nothing, so nothing stands out.
local function CompleteLookRow(row)
    row.tab, row.hasGains = looksTab, function() return true end
    row.gains, row.isFree = function() return {} end, function() return false end
    return row
end

-- Returns the function of the game that opens this row. The row for its look opens at the same time.
local function OpeningFunction(name) return t_growth[name] and t_growth[name].opens end

local Growth = {
    rows = {
        {name = "mount", stepsDone = function() return (player.RideData.Stage - 1) * starsOfStage + player.RideData.StarProgress end,
         train = function() player.RideData:SendLevelUpRequest(0, 0) end},
        {name = "mountPill", verb = "UI.Growth.Feed", stepsDone = function() return player.mPerfusionMgr:GetEnumTypeValue(mountPillType) end,
         train = function() player.mPerfusionMgr:SendUseAttrDanRequest(mountPillType) end},
        {name = "weapon", stepsDone = function() return player.mShenBingMgr.info and player.mShenBingMgr.info.level or 0 end,
         train = function() player.mShenBingMgr:Send_CS_MagicWeaponLevelUp(0) end},
        {name = "cloak", stepsDone = function() return player.mShieldMgr.curId end,
         train = function() player.mShieldMgr:Send_CS_PiFengLevelUp(0, 0) end},
        {name = "innerPower", tab = heroTab, stepsDone = function()
            local line = player.NeiGonginDataMgr:GetInfo(1)
            return line and line.Level or 0
        end, train = function()
            local request = QEND.MsgData_cOpenNode()
            request.id = 1
            QEND.CoreEntry.netMgr:send(QEND.NetMsgDef.C_OpenNode, request)
        end},
        {name = "magicKey", stepsDone = function() return player.MagicKeyDataMgr:GetMasterMagicKeyStar() end, train = function()
            local key = player.BagData:GetItemInfo(QEND.BagType.TIEM_BAG_TYPE_MAGICKEY, 0)
            if key then QEND.NetLogicGame.Instance:SendMagkicKeyStarLevelUp(key.UID) end
        end},
        {name = "companion", tab = heroTab, verb = "UI.Growth.Invite", stepsDone = function() return Companion() and 1 or 0 end,
         buttonText = function() return Companion() and (Companion().actState == sentOutState and "UI.Growth.CallBack" or "UI.Growth.SendOut") end,
         gains = function() return Companion() and t_growth.companion.out or t_growth.companion.gains end,
         hasGains = function() return Companion() and Companion().actState == sentOutState end,
         train = function()
            if not Companion() then return QEND.NetLogicGame.Instance:SendReqHongyanAct(1, 0) end
            local request = QEND.MsgData_cHongyanFight()
            -- 101 is the companion and her skill.
            request.ID, request.State = 101, Companion().actState == sentOutState and activatedState or sentOutState
            QEND.CoreEntry.netMgr:send(QEND.NetMsgDef.C_HONGYANFIGHT, request)
         end},
        {name = "treasure", verb = "UI.Growth.HandIn", stepsDone = function()
            local treasure = player.mTreasureMgr:GetCurMsg(1)
            return treasure and treasure.submitNum or 0
        end, train = function() player.mTreasureMgr:Send_CS_ZhenBaoGeSubmit(1) end},
        {name = "rank", tab = heroTab, stepsDone = function() return player.mTitleMgr.info and player.mTitleMgr.info.id or 1 end,
         progress = function() return player.mTitleMgr.info and player.mTitleMgr.info.val or 0, RankPointsNeeded() end,
         buttonText = function() return HasRankPoints() and "UI.Growth.NextRank" end,
         points = RankPoints, pointsText = "UI.Growth.Point", needText = "UI.Growth.RankPoints", isFree = function() return HasRankPoints() or RankPoints() > 0 end,
         train = function() player.mTitleMgr:Send_CS_GuanZhiLevelUp(HasRankPoints() and promoteRank or investPoints) end},
        {name = "fashion", tab = looksTab, verb = "UI.Growth.Buy", stepsDone = function() return HasFashion() and 1 or 0 end,
         -- A costume that he owns can be put on and taken off.
         buttonText = function() return HasFashion() and (player.FashionDress == 0 and "UI.Bag.Wear" or "UI.Role.TakeOff") end,
         hasGains = HasFashion,
         train = function()
            player.FashionData:SendDressRequest(1, player.FashionDress == 0 and putOn or takeOff)
         end},
        CompleteLookRow {name = "fashionState", stepsDone = function() return player.FashionState end, needText = "UI.Growth.FashionFirst",
              stepText = function() return MyLoc.Get("UI.Growth.fashionState." .. player.FashionState) end,
              buttonText = function() return HasFashion() and (player.FashionState == 0 and "UI.Growth.Hide" or "UI.Growth.Unhide") end,
              train = function() player.FashionData:SendSetStateRequest(1 - player.FashionState) end},
        CompleteLookRow {name = "weaponLook", opens = OpeningFunction "weapon", stepsDone = function() return player.ShenBingId end, needText = "UI.Growth.WeaponFirst",
              stepText = function() return t_shenbing[player.ShenBingId] and t_shenbing[player.ShenBingId].name or MyLoc.Get("UI.Growth.NoLook") end,
              buttonText = function() return NextWeapon() and "UI.Growth.ShowIt" end,
              train = function() player.mShenBingMgr:Send_CS_MagicWeaponChangeModel(NextWeapon()) end},
        CompleteLookRow {name = "cloakLook", opens = OpeningFunction "cloak", stepsDone = WornCloak, needText = "UI.Growth.WeaponFirst",
              stepText = function() return t_pifeng[WornCloak()] and t_pifeng[WornCloak()].name or MyLoc.Get("UI.Growth.NoLook") end,
              buttonText = function() return NextCloak() and "UI.Growth.ShowIt" end,
              train = function() player.mShieldMgr:Send_CS_PiFengChangeModel(NextCloak()) end},
        CompleteLookRow {name = "ride", stepsDone = function() return player.RideData.RideID end, needText = "UI.Growth.WeaponFirst",
              stepText = MountName, buttonText = function() return NextMount() and "UI.Growth.ShowIt" end,
              train = function() player.RideData:SendChangeRideRequest(NextMount()) end},
        CrownRow(1), CrownRow(2),
        RealmRow(1), RealmRow(2), RealmRow(3),
    },

    -- The events after which a row may have changed.
    events = {
        GameEvent.GE_RIDE_LEVEL_UP, GameEvent.GE_RIDE_CHANGE_RIDE, GameEvent.GE_CC_USE_ATTR_DAN, GameEvent.GE_CC_MagicWeaponInfo, GameEvent.GE_CC_PiFengInfo,
        GameEvent.GE_OpenNode, GameEvent.GE_SC_MAGICKEYSTARLEVELUP, GameEvent.GE_SC_UPDATEMAGICKEYINFO, GameEvent.GE_HONGYANACT,
        GameEvent.GE_HONGYANFIGHT,
        GameEvent.GE_BeautyWomanInfo, GameEvent.GE_CC_ZhenBaoGeUpdate, GameEvent.GE_CC_PlayerTitleUpdate, GameEvent.GE_FASHION_INFO,
        GameEvent.GE_FASHION_DRESS, GameEvent.GE_JINGJIE_INFO, GameEvent.GE_PLAYER_CURRENCY, GameEvent.GE_PLAYER_LV, GameEvent.GE_BAG_ITEM_UPDATE,
        GameEvent.GE_BAG_ITEM_DEL, GameEvent.GE_SC_PLAYER_SHOW_CHANGED,
        GameEvent.GE_FASHION_STATE, GameEvent.GE_RIDE_INFO, GameEvent.GE_SC_MagicWeaponChangeModel, GameEvent.GE_SC_CROWNINFO, GameEvent.GE_SC_CROWNSKILLUP, GameEvent.GE_SC_CROWNACTIVE,
    },
    MinutesLeft = MinutesLeft,  -- for a mount that he has only for a time
}

function Growth.RequestPoints()
    RequestRankPoints()
    RequestRealmPoints()
end

local function IsOpen(row) return not row.opens or player.FuncData:IsFunctionOpen(row.opens) end

-- Returns the level that the player has yet to reach for a row, or nil when it is open.
function Growth.LevelToReach(row)
    return not IsOpen(row) and ConfigData.CommonConfig.LevelFuncOpen[row.opens].open_level or nil
end

-- Returns the price of the next step in gold.
function Growth.Price(row)
    local data = t_growth[row.name]
    return data.price + data.dearer * (row.stepsDone() - data.first)
end

-- Returns whether the player can do a step now that costs nothing.
function Growth.HasFreeStep(row)
    return IsOpen(row) and row.isFree ~= nil and row.stepsDone() < (t_growth[row.name].most or math.huge) and row.isFree()
end
function Growth.HasAnyFreeStep()
    for _, row in ipairs(Growth.rows) do
        if Growth.HasFreeStep(row) then return true end
    end
    return false
end

-- A world offers only the rows that its t_growth has. The rank, and rows whose steps cost gold or items, also need `most`
-- there: without it, the server trains nothing.
for number = #Growth.rows, 1, -1 do
    local row = Growth.rows[number]
    local data, needsMost = t_growth[row.name], not row.isFree or row.name == "rank"
    if data and (data.most or not needsMost) then row.opens = row.opens or data.opens else table.remove(Growth.rows, number) end
end

return Growth
