-- The clock of the present dungeon and what is left to do in it.
local Dungeons = require "Lua/Model/Dungeons"
local Widgets = require "Lua/UI/Widgets"
local engine, QEND = Native.engine, Native.QEND
local MyLoc, GameEvent, events = QEND.MyLoc, QEND.GameEvent, QEND.CoreEntry.gEventMgr

local function Part(path) return self.transform:Find(path).gameObject end
local bar, count = Part("Bar"), Part("Count")

local function OnCount(_, parameter)
    local left = parameter.intParameter
    count:SetActive(false)
    Widgets.SetText(count, left > 0 and tostring(left) or MyLoc.Get("UI.Dungeon.Begin"))
    count:SetActive(true)
    if left == 0 then Widgets.After(count, 0.9, function() count:SetActive(false) end) end
end

local function Goal(run)
    if run.stars then return MyLoc.Get(run.stars > 0 and "UI.Dungeon.Won" or "UI.Dungeon.Lost") end
    return MyLoc.Format("UI.Dungeon.Goal", math.min(run.beaten + 1, run.waves), run.waves, run.left)
end

local shown
function Update()
    local run = Dungeons.run
    bar:SetActive(run ~= nil)
    if not run then
        shown = nil
        return
    end
    local left = math.max(0, run.ends - QEND.UiUtil.GetNowTimeStamp())
    local text = ("%d:%02d"):format(left // 60, left % 60)
    local now = text .. Goal(run)
    if now == shown then return end
    shown = now
    Widgets.SetText(bar, t_map[run.row.map].name, "Name")
    Widgets.SetText(bar, Goal(run), "Goal")
    Widgets.SetText(bar, text, "Clock")
end

-- Whoever goes before the beginning does not hear of it elsewhere.
local function OnTravel() count:SetActive(false) end

function Awake()
    Widgets.OnClick(Part("Bar/Leave"), Dungeons.Leave)
    events:AddListener(GameEvent.GE_CC_DungeonStartTimeDown, OnCount, false)
    events:AddListener(GameEvent.GE_BEGIN_LOADSCENE, OnTravel, false)
end

function OnDestroy()
    if not IsAlive(events) then return end
    events:RemoveListener(GameEvent.GE_CC_DungeonStartTimeDown, OnCount)
    events:RemoveListener(GameEvent.GE_BEGIN_LOADSCENE, OnTravel)
end
