-- The statues of heroes turn to stone, but not before they have all their clothes on.
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local statues = {}  -- by their bodies: how many frames are left until they turn to stone

local function OnBarCreated(_, parameter)
    local body = parameter.objParameter.Actor.gameObject
    if body:GetComponent(QEND.StatueObj) and not body:GetComponent(QEND.RankingStatue) then statues[body] = 30 end
end

function Update()
    for body, frames in pairs(statues) do
        statues[body] = frames > 0 and frames - 1 or nil
        if frames == 0 and IsAlive(body) then body:AddComponent(QEND.RankingStatue):Init(0, "") end
    end
end

OnEnable, OnDisable = Widgets.ListenFunctions {[QEND.GameEvent.GE_HPBAR_CREATE] = OnBarCreated}
