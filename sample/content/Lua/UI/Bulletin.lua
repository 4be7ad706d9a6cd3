-- Shows the season's picture and the bulletin beside the login.
local Widgets = require "Lua/UI/Widgets"
local Pictures = require "Lua/Pictures"
local Settings = require "Lua/Settings"
local QEND = Native.QEND

-- The window's size, and its height when there is no picture.
local full, low = self.transform.sizeDelta, 208
local function Arrange()
    local has = Progress.activeSelf or Picture.activeSelf
    Frame:SetActive(has)
    self.transform.sizeDelta = {x = full.x, y = has and full.y or low}
end

local function ShowProgress()
    local waits = Pictures.loadedShare < 1
    Progress:SetActive(waits)
    if not waits then return end
    Arrange()
    Widgets.SetText(Progress, QEND.MyLoc.Format("UI.News.Coming", math.floor(Pictures.loadedShare * 100)))
end

-- Shows the bulletin. If it has one line for each language, in the order of the settings, shows only the line in the
-- player's language.
local function ShowBulletin()
    local text = QEND.BulletinMgr.Instance:ReadBulletin()
    local lines, number = {}, 0
    for line in text:gmatch("[^\r\n]+") do table.insert(lines, line) end
    for place, choice in ipairs(Settings.language.choices) do
        if choice[1] == Settings.language.Get() then number = place end
    end
    Widgets.SetText(Bulletin, #lines == #Settings.language.choices and lines[number] or text)
end

OnLanguage = ShowBulletin

local function ShowPicture()
    Pictures.Load(self, "Season/Winter", function(picture)
        if not IsAlive(Picture) then return end
        if picture then Picture:GetComponent(Native.engine.RawImage).texture = picture end
        Picture:SetActive(picture ~= nil)
        Arrange()
    end)
end

-- A picture that could not be loaded at first may have come.
local function OnDownload()
    ShowProgress()
    if Pictures.loadedShare == 1 and not Picture.activeSelf then ShowPicture() end
end

function Start()
    ShowBulletin()
    Pictures.onChange = OnDownload
    ShowProgress()
    ShowPicture()
end

function OnDestroy()
    if Pictures.onChange == OnDownload then Pictures.onChange = nil end
end
