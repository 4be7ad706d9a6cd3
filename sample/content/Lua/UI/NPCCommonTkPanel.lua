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
    -- It took the whole screen: the world's panel went for it.
    Widgets.OnClick(Leave, function() QEND.MainPanelMgr.Instance:ShowPanel("UIMain") end)
end
