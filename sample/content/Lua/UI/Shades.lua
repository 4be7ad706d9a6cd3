-- Behind an open window, shows the world as it was when the window opened, blurred, on the panel's image "Shade".
-- Windows over other windows only darken them, and so does every window at the lowest picture setting, or while the
-- player is hurt: he has to see how he is.
local OnEvent = require "Lua/OnEvent"
local QEND, engine = Native.QEND, Native.engine
local core, GameEvent = QEND.CoreEntry, QEND.GameEvent
local blurred = engine.Color(0.55, 0.55, 0.6, 1)
-- By the panels' names: the shade of each open panel, and the colour that its shade has without a picture.
local openShades, plainColours = {}, {}
local health, isHurt = 0, false

local function TryBlurWorld()
    local camera = core.gCameraMgr.MainCamera
    local blur = camera and camera.gameObject:GetComponent(QEND.MobileBlur)
    if not blur or not blur.isActiveAndEnabled then return false end
    if QEND.SettingManager.Instance.PicSetting == QEND.EnumPic.LOW or isHurt then return false end
    blur:BlurImp(true)
    blur:OnDo()
    blur:BlurImp(false)
    return true
end

OnEvent(GameEvent.GE_UI_OPEN, function(_, parameter)
    local name = parameter.stringParameter
    local panel = QEND.MainPanelMgr.Instance:GetLoadedPanel(name)
    local shade = panel and panel.transform:Find("Shade")
    if not shade or name == "UIWaitDialog" then return end
    local image = shade.gameObject:GetComponent(engine.Image)
    plainColours[name] = plainColours[name] or image.color
    local isBlurred = not next(openShades) and TryBlurWorld()
    openShades[name] = image
    image.material = isBlurred and core.gResLoader:LoadMaterial("Material/Backdrop") or nil
    image.color = isBlurred and blurred or plainColours[name]
end)
OnEvent(GameEvent.GE_UI_CLOSE, function(_, parameter) openShades[parameter.stringParameter] = nil end)
OnEvent(GameEvent.GE_PLAYER_HP, function()
    local attributes = QEND.PlayerData.Instance.BaseAttr
    -- New equipment may raise only the highest health that he can have.
    isHurt = attributes.CurHP < attributes.MaxHP and (isHurt or attributes.CurHP < health)
    health = attributes.CurHP
    for name, image in pairs(isHurt and openShades or {}) do image.material, image.color = nil, plainColours[name] end
end)

return {IsWindowOpen = function() return next(openShades) ~= nil end}
