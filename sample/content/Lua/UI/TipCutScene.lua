-- Stands over a scripted scene: all other panels are hidden, and a touch on the button ends the scene.
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local panels = QEND.MainPanelMgr.Instance

local function ShowPanels(areShown)
    local camera = panels.uiCamera
    if camera and camera.enabled ~= areShown then camera.enabled = areShown end
end

-- Shows the name of the boss whom the scene introduces.
local function ShowBossName()
    local boss = QEND.CoreEntry.gActorMgr:GetBoss()
    if not boss then return end
    local label = QEND.CommonTools.AddSubChild(BossName, "Story/BossName")
    Widgets.SetText(label, boss.mBaseAttr.Name)
end

function OnEnable()
    ShowPanels(false)
    if panels:IsShow("NPCCommonTkPanel") then panels:ShowPanel("UIMain") end  -- a talk from before the scene is over
end

OnRegisterEvent, OnRemoveEvent = Widgets.ListenFunctions {[QEND.GameEvent.GE_CC_StoryBossName] = ShowBossName}

function Start()
    Widgets.OnClick(SkipButton, function() QEND.CutSceneManager.Instance:SkipCutScene() end)
end

-- A talk belongs to the scene: only then are the panels visible.
function Update() ShowPanels(panels:IsShow("NPCCommonTkPanel")) end

function OnDisable()
    if IsAlive(panels) then ShowPanels(true) end  -- else the game ends
end
