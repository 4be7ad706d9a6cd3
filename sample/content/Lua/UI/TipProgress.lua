-- A bar that fills within a time, closes and then calls a function. If the player closes the bar before, or runs away,
-- the function isn't called.
local Widgets = require "Lua/UI/Widgets"
local engine, QEND = Native.engine, Native.QEND

local barTween

local function StopBar()
    if barTween then barTween:Cancel() end
    barTween = nil
end

function Fill(title, milliseconds, done)
    StopBar()
    Widgets.SetText(Text, title)
    local bar = Bar:GetComponent(engine.ProgressBar)
    bar.value = 0
    barTween = engine.Tweens.Number(Bar, function() return 0 end, function(value) bar.value = value end, 1, milliseconds / 1000)
    barTween:Ease(engine.Easing.Linear)
    barTween:OnEnd(function()
        barTween = nil
        self:Close()
        if done then done() end
    end)
end

function Update()
    local player = QEND.CoreEntry.gActorMgr.MainPlayer
    if barTween and (not IsAlive(player) or player.curActorState == QEND.ACTOR_STATE.AS_RUN) then self:Close() end
end

OnHide = StopBar
