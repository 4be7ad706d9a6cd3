-- Shows the season's picture and the bulletin beside the login.
local Widgets = require "Lua/UI/Widgets"
local Pictures = require "Lua/Pictures"
local Settings = require "Lua/Settings"
local QEND = Native.QEND

-- The window's size, and its height when there is no picture.
local fullSize, heightWithoutPicture = self.transform.sizeDelta, 208
local function UpdateFrame()
    local hasContent = Progress.activeSelf or Picture.activeSelf
    Frame:SetActive(hasContent)
    self.transform.sizeDelta = {x = fullSize.x, y = hasContent and fullSize.y or heightWithoutPicture}
end

local function ShowProgress()
    local isLoading = Pictures.loadedShare < 1
    Progress:SetActive(isLoading)
    if not isLoading then return end
    UpdateFrame()
    Widgets.SetText(Progress, QEND.MyLoc.Format("UI.News.Coming", math.floor(Pictures.loadedShare * 100)))
end

-- Shows the bulletin. If it has one line for each language, in the order of the settings, shows only the line in the
-- player's language.
local function ShowBulletin()
    local text = QEND.BulletinMgr.Instance:ReadBulletin()
    local lines, languageIndex = {}, 0
    for line in text:gmatch("[^\r\n]+") do table.insert(lines, line) end
    for index, choice in ipairs(Settings.language.choices) do
        if choice[1] == Settings.language.Get() then languageIndex = index end
    end
    Widgets.SetText(Bulletin, #lines == #Settings.language.choices and lines[languageIndex] or text)
end

OnLanguage = ShowBulletin

local function ShowPicture()
    Pictures.Load(self, "Season/Winter", function(picture)
        if not IsAlive(Picture) then return end
        if picture then Picture:GetComponent(Native.engine.RawImage).texture = picture end
        Picture:SetActive(picture ~= nil)
        UpdateFrame()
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
