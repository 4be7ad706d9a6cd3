-- What players may choose, with the ways to read and to change it. Each choice counts at once and is kept.
local QEND = Native.QEND
local CoreEntry, EnumPic, MyLoc = QEND.CoreEntry, QEND.EnumPic, QEND.MyLoc
local Preferences = Native.engine.Preferences

local Settings = {}

local onOff = {{true, "UI.Setting.On"}, {false, "UI.Setting.Off"}}

-- A choice is its value and its text.
Settings.language = {
    choices = {{"Chinese", "中文"}, {"English", "English"}},
    Get = function() return MyLoc.CurrentLanguage end,
    Set = function(language)
        MyLoc.CurrentLanguage = language
        local panels = QEND.MainPanelMgr.Instance
        for _, text in ipairs(panels.uUIRootObj:GetComponentsInChildren(QEND.uUILocalize, true)) do text:OnLocalize() end
        -- Texts that scripts have set are theirs to renew.
        for _, row in pairs(t_MainPanelUI) do
            local panel = panels:GetLoadedPanel(row.panelName)
            local script = panel and panel:GetEnvTable()
            if script and script.OnLanguage then script.OnLanguage() end
        end
    end,
}

-- The program itself reads this choice at its start, for music and sounds alike.
Settings.music = {
    choices = onOff,
    Get = function() return CoreEntry.bMusicToggle end,
    Set = function(on)
        CoreEntry.bMusicToggle = on
        Preferences.SetInt("B_AUDIO", on and 1 or 0)
    end,
}

Settings.sound = {
    choices = onOff,
    Get = function() return CoreEntry.cfg_bEaxToggle end,
    Set = function(on)
        CoreEntry.cfg_bEaxToggle = on
        Preferences.SetInt("Sound", on and 1 or 0)
    end,
}

Settings.picture = {
    choices = {{EnumPic.LOW, "UI.Setting.Low"}, {EnumPic.MID, "UI.Setting.Middle"}, {EnumPic.HEIGHT, "UI.Setting.High"}},
    Get = function() return QEND.SettingManager.Instance.PicSetting end,
    Set = function(level) QEND.SettingManager.Instance.PicSetting = level end,
}

CoreEntry.cfg_bEaxToggle = Preferences.GetInt("Sound", 1) == 1

return Settings
