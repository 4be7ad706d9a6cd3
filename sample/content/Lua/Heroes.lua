-- Heroes stand in stone, as soon as they have on all that they wear.
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local statues = {}  -- and the frames that each has for that

local function OnName(_, parameter)
    local body = parameter.objParameter.Actor.gameObject
    if body:GetComponent(QEND.StatueObj) and not body:GetComponent(QEND.RankingStatue) then statues[body] = 30 end
end

function Update()
    for body, frames in pairs(statues) do
        statues[body] = frames > 0 and frames - 1 or nil
        if frames == 0 and IsAlive(body) then body:AddComponent(QEND.RankingStatue):Init(0, "") end
    end
end

OnEnable, OnDisable = Widgets.Listen {[QEND.GameEvent.GE_HPBAR_CREATE] = OnName}
