-- Plays the story of the sample world by hand, from a new account to its end (`./play --story`): by touching people,
-- what they offer and what grows, by walking, and with the buttons that fight. The game does nothing by itself here.
local Equipment = require "Lua/UI/Equipment"
local TourActions = require "Lua/TourActions"
local Quests = require "Lua/Model/Quests"
local QEND = Native.QEND
local panels, tour, tasks = QEND.MainPanelMgr.Instance, QEND.Tour.Instance, QEND.TaskMgr.Instance
local WaitOrFail, FindPart, Tap, ReportPanel, Pause = TourActions.WaitOrFail, TourActions.FindPart, TourActions.Tap, TourActions.ReportPanel, TourActions.Pause
local Player, PlayerPosition, Distance = TourActions.Player, TourActions.PlayerPosition, TourActions.Distance
local HasFallen, IsRunning, TouchInWorld = TourActions.HasFallen, TourActions.IsRunning, TourActions.TouchInWorld

local function CurrentMap() return QEND.MapMgr.Instance:GetCurSceneID() end

local function IsInWorld() return QEND.TaskMgr.bLoadSceneFinish and panels:IsShow("UIMain") and IsAlive(Player()) end

-- Taps a part of a panel, and returns whether that was possible. A finger comes down in one frame and goes up in
-- another.
local function TryTap(panel, path)
    local part = FindPart(panel, path)
    local isTapped = part and tour:Tap(part) == ""
    if isTapped then Pause(2) end
    return isTapped
end

-- Returns whether the player stands on a map and can go on. Skips scripted scenes, and revives him after a defeat.
local function MakeReady()
    if TourActions.SkipCutScene() or not IsInWorld() then return false end
    if not HasFallen(Player()) then return true end
    TryTap("UICommonTk", "Frame/Single")
    return false
end

-- Walks to a place as after a touch on the map, and returns whether the player is there. When he has stood still for
-- five seconds, a greater distance is near enough.
local stoppedAt = 0
local function Walk(goal, maxDistance)
    if IsRunning() then stoppedAt = tour:Now() end
    local isNear = CurrentMap() == goal.map and Distance(PlayerPosition(), goal) <= (tour:Now() > stoppedAt + 5 and 2 * maxDistance + 2 or maxDistance)
    if isNear then return true end
    if not IsRunning() then tasks:MoveToPos({x = goal.x, y = 0, z = goal.z}, goal.map, false) end
    return false
end

local function GoTo(goal, maxDistance)
    WaitOrFail(("nobody gets to %d, %d in map %d"):format(goal.x, goal.z, goal.map), function()
        return MakeReady() and Walk(goal, maxDistance) or "he is in map " .. CurrentMap()
    end)
end

-- Returns a place beside `place`, for each try on another side: the player himself may hide what he has to touch.
local function SpotBeside(place, tries)
    local side = tries * math.pi / 2
    return {map = place.map, x = place.x + 2 * math.sin(side), z = place.z - 2 * math.cos(side)}
end

-- Takes or ends a quest with a person.
local function TalkTo(npc, id)
    local stateBefore, tries = Quests.State(id), 0
    local place = Quests.PlaceOf(npc)
    WaitOrFail("nobody talks about quest " .. id, function()
        if Quests.State(id) ~= stateBefore then return true end
        if panels:IsShow("NPCCommonTkPanel") then
            for number, offered in ipairs(Quests.FindByPerson(npc)) do
                if offered == id then TryTap("NPCCommonTkPanel", "Offers/" .. number) end
            end
            Pause(15)
            return "he does not answer"
        end
        if not MakeReady() or not Walk(SpotBeside(place, tries), 2) then return "he is on his way" end
        for _, actor in ipairs(QEND.CoreEntry.gActorMgr:GetAllNPCActors()) do
            if actor.ConfigID == npc then TouchInWorld(actor) end
        end
        tries = tries + 1
        Pause(45)
        return "he is not there"
    end)
    WaitOrFail("the talk has no end", function()
        if TourActions.SkipCutScene() then return "a story plays" end
        if panels:IsShow("UIMain") then return true end
        TryTap("NPCCommonTkPanel", "Shade")
    end)
end

-- Takes or ends a quest in the quest book, when nobody gives it or it lies in a dungeon. Then a touch on the joystick
-- stops what begins by itself.
local function TakeFromBook(id)
    local stateBefore, mapBefore = Quests.State(id), CurrentMap()
    Tap("UIMain", "Quest/Mark")
    Pause(15)
    Tap("UIQuest", "Frame/Page/Go")
    WaitOrFail("the book does not help with quest " .. id, function()
        return Quests.State(id) ~= stateBefore or CurrentMap() ~= mapBefore and MakeReady()
    end)
    TourActions.Press("JoystickPanel", "Static/Stick")
    Pause(3)
    tour:Release()
    Pause(3)
end

-- Puts on all equipment that is better than what the player wears.
local function WearBetterEquipment()
    local bags, commonBag = QEND.PlayerData.Instance.BagData, 0
    if not Equipment.HasBetterInBag() then return end
    Tap("UIMain", "ChatInfoHolder/Bag")
    WaitOrFail("he wears what he wore", function()
        for pos = 0, bags:GetBagInfo(commonBag).Size - 1 do
            local item = bags:GetItemInfo(commonBag, pos)
            if item and Equipment.IsBetterThanWorn(item) then
                TryTap("UIBag", "Frame/Grid/container/" .. pos + 1)
                TryTap("UIBag", "Frame/Details/Use")
                Pause(15)
                return "it stays in his bag"
            end
        end
        return true
    end)
    Tap("UIBag", "Frame/Close")
end

-- --- Goals of quests

local function HealthShare() return Player().mBaseAttr.CurHP / Player().mBaseAttr.MaxHP end

-- Attacks a monster, and uses a potion in time. When the player can't reach it, he goes back to where the others are.
local function Strike(prey, place)
    if HealthShare() < 0.5 then TryTap("UIMain", "Skills/Remedy") end
    if HasFallen(prey) or HasFallen(Player()) then return end
    local distance = Distance(PlayerPosition(), prey.transform.position)
    if distance > 4 then
        if not IsRunning() and not Player():MoveToPos(prey.transform.position, true) then
            Player():MoveToPos({x = place.x, y = 0, z = place.z}, true)
            Pause(60)
        end
        return
    end
    for _, button in ipairs {"1", "2", "3", "4"} do
        TryTap("UIMain", "Skills/Own/" .. button)
        TryTap("UIMain", "Skills/Own/Attack")
    end
end

-- Fights against monsters of a kind until `isEnough` returns true.
local function Hunt(monster, place, isEnough)
    WaitOrFail("nobody beats " .. t_monster[monster].name, function()
        if isEnough() then return true end
        if not MakeReady() then return "he lies there" end
        local prey, distance = nil, math.huge
        if CurrentMap() == place.map then prey, distance = TourActions.NearestMonster(monster) end
        if not prey or distance > 25 then
            return not Walk(place, 3) and "he is on his way" or "there is none"
        end
        Player():SelectTarget(prey)
        Strike(prey, place)
        return "it stands"
    end)
end

local function Fight(row, id, monster)
    Hunt(monster, row.place, function() return Quests.State(id) ~= Quests.running end)
end

local function Gather(row, id, kind)
    local tries = 0
    WaitOrFail("quest " .. id .. " gathers nothing", function()
        if Quests.State(id) ~= Quests.running then return true end
        if not MakeReady() then return "he lies there" end
        local thing = CurrentMap() == row.place.map and QEND.CoreEntry.gEntityMgr:GetCollectionByConfigID(kind)
        if not thing then return not Walk(row.place, 6) and "he is on his way" or "it has to grow" end
        local position = thing.transform.position
        if not Walk(SpotBeside({map = CurrentMap(), x = position.x, z = position.z}, tries), 2) then return "he goes there" end
        TouchInWorld(thing)
        tries = tries + 1
        local endTime = tour:Now() + 6
        while tour:Now() < endTime and IsAlive(thing) and thing.gameObject.activeInHierarchy do coroutine.yield() end
        return "it is not his yet"
    end)
end

-- The functions that reach a quest's goal, by its `work`. A talk has none, as the quest is done by then. It is done by
-- then, too, where the player gets the item that he has to bring.
local works = {
    Fight = Fight,
    Bring = function(row, id) Gather(row, id, row.gather) end,
    Reach = function(row, id)
        GoTo(row.place, 3)
        WaitOrFail("it does not count that he is there", function() return Quests.IsGoalReached(id) end)
    end,
    Win = function(row, id, dungeon)
        TakeFromBook(id)  -- leads into the dungeon
        TourActions.WaitForMap(row.place.map)
        Fight(row, id, tonumber(t_dungeon_quest[dungeon].monster:match("%d+")))
        QEND.DungeonMgr.Instance:Send_CS_QuitDungeonQuest()
        WaitOrFail("there is no way out", function() return CurrentMap() ~= row.place.map and IsInWorld() end)
    end,
}

-- --- The day's work

-- Finds wanted men until there are enough for a box and a chest, and opens both.
local function CatchWantedMen()
    local wantedList, menNeeded = QEND.TongJiMgr.Instance, 2
    local function OpenWantedList()
        GoTo({map = 1001, x = 30, z = 50}, 3)  -- among monsters he could not read in peace
        Tap("UIMain", "FunctionBarHolder/Bag/Day")
        ReportPanel("the day", "UIDay")
        Tap("UIDay", "Frame/View/List/2")
        ReportPanel("wanted", "TongJiPanel")
    end
    for number = wantedList.info.finishCount + 1, menNeeded do
        OpenWantedList()
        Tap("TongJiPanel", "Frame/Buttons/1")
        WaitOrFail("nobody may look for him", function() return wantedList.info.state == 1 end)
        Tap("TongJiPanel", "Frame/Close")
        tour:Arrive("the tracker")
        local row = t_fengyao[wantedList.info.id]
        Hunt(row.monster_id, row.place, function() return wantedList.info.state == 2 end)
        OpenWantedList()
        Tap("TongJiPanel", "Frame/Buttons/1")
        WaitOrFail("nobody pays for him", function() return wantedList.info.finishCount == number end)
        if number < menNeeded then Tap("TongJiPanel", "Frame/Close") end
    end
    Tap("TongJiPanel", "Frame/View/List/3")
    WaitOrFail("the box stays shut", function() return wantedList:IsHaveBoxId(1) end)
    ReportPanel("a box", "TongJiPanel")
    Tap("TongJiPanel", "Frame/Close")
    Tap("UIMain", "FunctionBarHolder/Bag/Day")
    ReportPanel("enough for a chest", "UIDay")
    Tap("UIDay", "Frame/Buttons/1")
    WaitOrFail("the chest stays shut", function() return require("Lua/Model/Day").openedChests[1] end)
    ReportPanel("a chest", "UIDay")
    Tap("UIDay", "Frame/Close")
end

-- Changes the language for the rest of the story.
local function ChooseEnglish()
    Tap("UIMain", "FunctionBarHolder/Bag/Setting")
    ReportPanel("settings", "UISetting")
    Tap("UISetting", "Frame/Rows/Language/2")
    Tap("UISetting", "Frame/Close")
end

return function()
    ReportPanel("login", "LoginPanel")
    TourActions.Type("LoginPanel", "Frame/SignIn/Name", "story")
    Tap("LoginPanel", "Frame/SignIn/Enter")
    Tap("LoginPanel", "Frame/Account/Play")
    TourActions.MakeRole("Rosa", 1)
    Tap("UIRoleSelect", "Frame/PageRoleSelect/Start/Play")
    TourActions.ReportMap("a new life", 1001)
    for id, row in ipairs(t_quest) do
        WaitOrFail("quest " .. id .. " is not offered", function() return Quests.State(id) == Quests.offered end)
        if row.finishNpc ~= 0 then TalkTo(row.finishNpc, id) else TakeFromBook(id) end
        if not Quests.IsGoalReached(id) then works[t_questgoal[row.kind].work](row, id, Quests.TargetAndCount(row)) end
        if row.finishNpc ~= 0 then TalkTo(row.finishNpc, id) else TakeFromBook(id) end
        tour:Arrive("quest " .. id)
        WearBetterEquipment()
        if id == 3 then CatchWantedMen() end
        if id == 4 then ChooseEnglish() end
    end
    WaitOrFail("there is more to do", function() return tasks:GetCurTypeTaskId(QEND.OtherTaskType.Quest) == 0 end)
end
