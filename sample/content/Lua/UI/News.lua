-- The season's picture and the bulletin, beside the login.
local Widgets = require "Lua/UI/Widgets"
local Pictures = require "Lua/Pictures"
local QEND = Native.QEND

local function ShowProgress()
    local waits = Pictures.share < 1
    Progress:SetActive(waits)
    if waits then Widgets.SetText(Progress, QEND.MyLoc.Format("UI.News.Coming", math.floor(Pictures.share * 100))) end
end

function Start()
    Widgets.SetText(Bulletin, QEND.BulletinMgr.Instance:ReadBulletin())
    Pictures.heard = ShowProgress
    ShowProgress()
    Pictures.Load(self, "Season/Winter", function(picture)
        if not IsAlive(Picture) or not picture then return end
        Picture:GetComponent(Native.engine.RawImage).texture = picture
        Picture:SetActive(true)
    end)
end

function OnDestroy()
    if Pictures.heard == ShowProgress then Pictures.heard = nil end
end
