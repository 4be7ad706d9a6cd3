-- Panels are drawn for 1280 by 720 units. A wider screen shows more at its sides; on a narrower one the units shrink until
-- all of them fit. The bars over heads go by the main panel.
local QEND, engine = Native.QEND, Native.engine
local core = QEND.CoreEntry

local function Fit(canvas)
    local scaler = canvas and canvas.gameObject:GetComponent(engine.CanvasScaler)
    if not scaler then return end
    local screen, drawn = QEND.ScreenMatchSize.GetUIScreenSize(canvas), scaler.referenceResolution
    scaler.matchWidthOrHeight = screen.x / screen.y < drawn.x / drawn.y and 0 or 1
end

core.gEventMgr:AddListener(QEND.GameEvent.GE_UI_OPEN, function(_, parameter)
    local name = parameter.stringParameter
    local panel = QEND.MainPanelMgr.Instance:GetLoadedPanel(name)
    Fit(panel and panel.Canvas)
    if name == "UIMain" then Fit(QEND.HPBarManager.Instance.HPBarRoot.gameObject:GetComponent(engine.Canvas)) end
end, false)
