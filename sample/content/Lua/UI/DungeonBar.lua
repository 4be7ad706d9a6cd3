-- Shows the clock of the present dungeon and what is left to do in it.
local Dungeons = require "Lua/Model/Dungeons"
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local MyLoc = QEND.MyLoc

local bar, count = Widgets.Part(self, "Bar"), Widgets.Part(self, "Count")

local function OnCount(_, parameter)
    local left = parameter.intParameter
    count:SetActive(false)
    Widgets.SetText(count, left > 0 and tostring(left) or MyLoc.Get("UI.Dungeon.Begin"))
    count:SetActive(true)
end

local StartListening
StartListening, OnDestroy = Widgets.ListenFunctions {[QEND.GameEvent.GE_CC_DungeonStartTimeDown] = OnCount}

local function IsAnyNear()
    local player = QEND.CoreEntry.gActorMgr.MainPlayer
    if not IsAlive(player) then return true end
    local here = player.transform.position
    for _, monster in ipairs(QEND.CoreEntry.gActorMgr:GetAllMonsterActors()) do
        local at = monster.transform.position
        if not monster:IsDeath() and (at.x - here.x) ^ 2 + (at.z - here.z) ^ 2 < 20 ^ 2 then return true end
    end
    return false
end

local checkedAt, isMonsterNear  -- whether a monster is near, looked up once a second
local function Goal(run, left)
    if run.stars then return MyLoc.Get(run.stars > 0 and "UI.Dungeon.Won" or "UI.Dungeon.Lost") end
    if checkedAt ~= left then checkedAt, isMonsterNear = left, IsAnyNear() end
    if run.left > 0 and t_zone[run.row.map] and not isMonsterNear then return MyLoc.Get("UI.Dungeon.Farther") end
    return MyLoc.Format("UI.Dungeon.Goal", math.min(run.beaten + 1, run.waves), run.waves, run.left)
end

local shown
function Update()
    local dungeon = QEND.DungeonMono.instance
    if not dungeon or dungeon.bStart then count:SetActive(false) end
    local run = Dungeons.run
    bar:SetActive(run ~= nil)
    if not run then
        shown = nil
        return
    end
    local left = math.max(0, run.ends - math.max(QEND.UiUtil.GetNowTimeStamp(), run.begins))
    local text = Dungeons.FormatTime(left)
    local goal = Goal(run, left)
    local now = text .. goal
    if now == shown then return end
    shown = now
    Widgets.SetText(bar, t_map[run.row.map].name, "Name")
    Widgets.SetText(bar, goal, "Goal")
    Widgets.SetText(bar, text, "Clock")
end

function Awake()
    Widgets.OnClick(Widgets.Part(bar, "Leave"), function()
        local function GoesOn() return Dungeons.run and not Dungeons.run.stars end
        -- UIDungeonEnd may offer the next layer.
        if not GoesOn() then return QEND.MainPanelMgr.Instance:ShowDialog("UIDungeonEnd") end
        Common.ShowTipDlg(MyLoc.Get("UI.Dungeon.Leave"), MyLoc.Get("UI.Dungeon.LeaveAsk"), Dungeons.Leave, nil, nil, nil, GoesOn)
    end)
    StartListening()
end
