-- Over a cutscene: nothing else of the game lies before the picture, and a touch on the button ends it.
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local panels = QEND.MainPanelMgr.Instance

-- But for a talk, which belongs to the story.
local function ShowPanels(show)
    local camera = panels.uiCamera
    if camera and camera.enabled ~= show then camera.enabled = show end
end

-- Somebody who needs an introduction.
local function ShowName()
    local boss = QEND.CoreEntry.gActorMgr:GetBoss()
    if not boss then return end
    local label = QEND.CommonTools.AddSubChild(BossName, "Story/BossName")
    Widgets.SetText(label, boss.mBaseAttr.Name)
end

function OnEnable()
    ShowPanels(false)
    if panels:IsShow("NPCCommonTkPanel") then panels:ShowPanel("UIMain") end  -- the talk was in its place
end

OnRegisterEvent, OnRemoveEvent = Widgets.Listen {[QEND.GameEvent.GE_CC_StoryBossName] = ShowName}

function Start()
    Widgets.OnClick(SkipButton, function() QEND.CutSceneManager.Instance:SkipCutScene() end)
end

function Update() ShowPanels(panels:IsShow("NPCCommonTkPanel")) end

function OnDisable()
    if IsAlive(panels) then ShowPanels(true) end  -- else the game ends
end
