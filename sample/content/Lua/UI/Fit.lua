-- Panels are drawn for 1280 by 720 units. A wider screen shows more at its sides; on a narrower one the units shrink until
-- all of them fit. The bars over heads and what the player gains go by the main panel.
local QEND, engine = Native.QEND, Native.engine
local core, panels = QEND.CoreEntry, QEND.MainPanelMgr.Instance

local behindPanels = 9  -- as the bars over heads, and behind them

local Fit = {}

local function FitCanvas(canvas)
    local scaler = canvas and canvas.gameObject:GetComponent(engine.CanvasScaler)
    if not scaler then return end
    local screen, drawn = QEND.ScreenMatchSize.GetUIScreenSize(canvas), scaler.referenceResolution
    scaler.matchWidthOrHeight = screen.x / screen.y < drawn.x / drawn.y and 0 or 1
end

function Fit.Panel(name)
    local panel = panels:GetLoadedPanel(name)
    FitCanvas(panel and panel.Canvas)
end

core.gEventMgr:AddListener(QEND.GameEvent.GE_UI_OPEN, function(_, parameter)
    Fit.Panel(parameter.stringParameter)
    if parameter.stringParameter ~= "UIMain" then return end
    Fit.Panel("JoystickPanel")  -- opens without a word
    local function FitRoot(root) FitCanvas(root.gameObject:GetComponent(engine.Canvas)) end
    FitRoot(QEND.HPBarManager.Instance.HPBarRoot)
    local modules = QEND.ModuleServer.MS
    if not modules.GFlyTextMgr then return end  -- they come with the first map
    FitRoot(modules.GFlyTextMgr.FlyTextRoot)
    FitRoot(modules.GFlyAttrMgr.FlyAttrRoot)
    local names = modules.GDropTextMgr.DropTextRoot
    FitRoot(names)
    names.gameObject:GetComponent(engine.Canvas).sortingOrder = behindPanels
    FitRoot(modules.GDropTextMgr.DropFlyRoot)
end, false)

return Fit
