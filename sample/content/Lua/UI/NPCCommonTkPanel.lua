-- What somebody of the world says when he is touched.
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local MyLoc = QEND.MyLoc

local function Talk(_, parameter)
    local npc = parameter.intParameter
    Widgets.SetText(Name, t_npc[npc].name)
    Widgets.SetText(Text, MyLoc.Get("UI.Talk." .. npc))
end

OnRegisterEvent, OnRemoveEvent = Widgets.Listen {[QEND.GameEvent.GE_CC_OPENTONPCMSG] = Talk}

function Awake()
    Widgets.OnClick(Leave, function() self:Close() end)
end
