-- Opens the doors of a dungeon at the server's word, and shows the way on and where the next wave waits. A door's `m_id`
-- is the number of waves that have to be beaten before it opens.
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND

local function OnWavesBeaten(_, parameter)
    local beatenWaves = parameter.msgParameter.stepId
    for _, child in ipairs(self.gameObject:Children()) do
        local door = child:GetComponent(QEND.Door)
        if door and door.m_id > 0 and not door:IsOpen() and beatenWaves >= door.m_id then door:Open() end
        local zone = child:GetComponent(QEND.SpawnZone)
        if zone then zone.selectInEditor = beatenWaves >= zone.doorID end
        local wave = child:GetComponent(QEND.SpawnWave)
        if wave then wave.selectInEditor = beatenWaves == wave.sequence - 1 end
    end
end

Awake, OnDestroy = Widgets.ListenFunctions {[QEND.GameEvent.GE_SC_StoryStep] = OnWavesBeaten}
