-- What somebody of the world says when he is touched.
local Goals = require "Lua/Goals"
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local MyLoc = QEND.MyLoc

local function Talk(_, parameter)
    local npc = parameter.intParameter
    Widgets.SetText(Name, t_npc[npc].name)
    Widgets.SetText(Text, MyLoc.Get("UI.Talk." .. npc))
    local goal = Goals.Next()
    Widgets.SetText(Hint, goal and MyLoc.Get(goal) or "")
end

OnRegisterEvent, OnRemoveEvent = Widgets.Listen {[QEND.GameEvent.GE_CC_OPENTONPCMSG] = Talk}

function Awake()
    Widgets.OnClick(Leave, function() self:Close() end)
end
