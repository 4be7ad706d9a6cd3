-- Behind a window lies the world as it was when the window opened, blurred. Windows over other windows only darken them,
-- and so does every one where the picture has to be cheap.
local QEND, engine = Native.QEND, Native.engine
local plain, blurred = engine.Color(0, 0, 0, 0.5), engine.Color(0.55, 0.55, 0.6, 1)

local function Blur()
    local camera = QEND.CoreEntry.gCameraMgr.MainCamera
    local blur = IsAlive(camera) and camera.gameObject:GetComponent(QEND.MobileBlur)
    if not IsAlive(blur) or not blur.isActiveAndEnabled then return false end
    if QEND.SettingManager.Instance.PicSetting == QEND.EnumPic.LOW then return false end
    blur:BlurImp(true)
    blur:OnDo()
    blur:BlurImp(false)
    return true
end

function OnEnable()
    local image = self.gameObject:GetComponent(engine.Image)
    local first = (Common.shades or 0) == 0 and Blur()
    Common.shades = (Common.shades or 0) + 1
    image.material = first and QEND.CoreEntry.gResLoader:LoadMaterial("Material/Backdrop") or nil
    image.color = first and blurred or plain
end

function OnDisable() Common.shades = Common.shades - 1 end
