-- While a boss prepares an attack that can be broken off, shows how much is left to do for that, and how many seconds
-- there are.
local Widgets = require "Lua/UI/Widgets"
local engine, QEND = Native.engine, Native.QEND
local ToUI, Slot = QEND.EventToUI, QEND.UIEventArg

local bar = Widgets.Part(self, "Bar")
local remaining = Widgets.Part(self, "Bar/Left")

local function ShowRemaining() remaining:GetComponent(engine.ProgressBar).value = ToUI.GetArg(Slot.Arg1) end
local function ShowSeconds(slot) Widgets.SetText(remaining, ("%d s"):format(ToUI.GetArg(slot) // 1), "Seconds") end

local handlers = {
    EU_DPSBAR_SHOW = function()
        -- Ordinary monsters prepare such attacks, too: these are soon over, and there are many.
        local boss = QEND.CoreEntry.gActorMgr:GetActorByEntityID(ToUI.GetArg(Slot.Arg3))
        if not boss or boss.mActorType ~= QEND.ActorType.AT_BOSS then return end
        Widgets.SetText(bar, QEND.MyLoc.Format("UI.Main.Break", boss.mBaseAttr.Name), "Title")
        ShowRemaining()
        ShowSeconds(Slot.Arg2)
        bar:SetActive(true)
    end,
    EU_DPSBAR_SET_TIME_VAULE = function() ShowSeconds(Slot.Arg1) end,
    EU_DPSBAR_SET_PERCENT_VAULE = ShowRemaining,
    EU_DPSBAR_HIDE = function() bar:SetActive(false) end,
}

function Awake()
    for name, call in pairs(handlers) do ToUI.RegisterEvent(name, call) end
end

function OnDestroy()
    for name, call in pairs(handlers) do ToUI.UnRegisterEvent(name, call) end
end
