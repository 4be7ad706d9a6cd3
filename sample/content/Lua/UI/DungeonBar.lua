-- Shows the clock of the present dungeon and what is left to do in it.
local Dungeons = require "Lua/Model/Dungeons"
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local MyLoc = QEND.MyLoc

local bar, count = Widgets.Part(self, "Bar"), Widgets.Part(self, "Count")

local function OnCountdown(_, parameter)
    local seconds = parameter.intParameter
    count:SetActive(false)
    Widgets.SetText(count, seconds > 0 and tostring(seconds) or MyLoc.Get("UI.Dungeon.Begin"))
    count:SetActive(true)
end

local StartListening
StartListening, OnDestroy = Widgets.ListenFunctions {[QEND.GameEvent.GE_CC_DungeonStartTimeDown] = OnCountdown}

local function IsAnyMonsterNear()
    local player = QEND.CoreEntry.gActorMgr.MainPlayer
    if not IsAlive(player) then return true end
    local playerPosition = player.transform.position
    for _, monster in ipairs(QEND.CoreEntry.gActorMgr:GetAllMonsterActors()) do
        local monsterPosition = monster.transform.position
        if not monster:IsDeath() and (monsterPosition.x - playerPosition.x) ^ 2 + (monsterPosition.z - playerPosition.z) ^ 2 < 20 ^ 2 then return true end
    end
    return false
end

local checkedSecond, isMonsterNear  -- whether a monster is near, looked up once a second
local function GoalText(run)
    if run.stars then return MyLoc.Get(run.stars > 0 and "UI.Dungeon.Won" or "UI.Dungeon.Lost") end
    local second = QEND.UiUtil.GetNowTimeStamp()  -- the dungeon's clock may stand still
    if checkedSecond ~= second then checkedSecond, isMonsterNear = second, IsAnyMonsterNear() end
    if run.monstersLeft > 0 and t_zone[run.row.map] and not isMonsterNear then return MyLoc.Get("UI.Dungeon.Farther") end
    return MyLoc.Format("UI.Dungeon.Goal", math.min(run.beatenWaves + 1, run.waves), run.waves, run.monstersLeft)
end

local shownText
function Update()
    local dungeon = QEND.DungeonMono.instance
    if not dungeon or dungeon.bStart then count:SetActive(false) end
    local run = Dungeons.run
    bar:SetActive(run ~= nil)
    if not run then
        shownText = nil
        return
    end
    local secondsLeft = math.max(0, run.endsAt - math.max(QEND.UiUtil.GetNowTimeStamp(), run.beginsAt))
    local clockText = Dungeons.FormatTime(secondsLeft)
    local goalText = GoalText(run)
    local newText = clockText .. goalText
    if newText == shownText then return end
    shownText = newText
    Widgets.SetText(bar, t_map[run.row.map].name, "Name")
    Widgets.SetText(bar, goalText, "Goal")
    Widgets.SetText(bar, clockText, "Clock")
end

function Awake()
    Widgets.OnClick(Widgets.Part(bar, "Leave"), function()
        -- UIDungeonEnd may offer the next layer.
        if not Dungeons.IsRunOpen() then return QEND.MainPanelMgr.Instance:ShowDialog("UIDungeonEnd") end
        Common.AskBeforeLeaving("UI.Dungeon.Leave", Dungeons.Leave)
    end)
    StartListening()
end
