-- The player's settings, each with its choices and the functions that read and change it. A choice counts at once and
-- is stored.
local QEND = Native.QEND
local CoreEntry, EnumPic, MyLoc = QEND.CoreEntry, QEND.EnumPic, QEND.MyLoc
local Preferences = Native.engine.Preferences
local TranslateNames = require "Lua/Config/Names"

local Settings = {}

-- Writes the texts that come from templates in the present language.
local function Localize(root)
    for _, text in ipairs(root:GetComponentsInChildren(QEND.uUILocalize, true)) do text:OnLocalize() end
end

-- Writes the names above everybody on the map in the present language.
local function TranslateNamesOnMap()
    local actors, bars = CoreEntry.gActorMgr, QEND.HPBarManager.Instance
    for rows, people in pairs {[t_npc] = actors:GetAllNPCActors(), [t_monster] = actors:GetAllMonsterActors()} do
        for _, actor in ipairs(people) do
            local row = rows[actor.ConfigID]
            if row then actor.mBaseAttr.Name = row.name end
        end
    end
    for _, actor in ipairs(actors:GetAllActors()) do
        local bar = bars:GetCurObjBar(actor.ServerID)
        if bar then
            bar:Init(actor.gameObject, bar.m_CurValue, 0, false)
            Localize(bar.gameObject)
        end
    end
    for _, label in pairs(bars.m_CollectionInfo) do
        if IsAlive(label) then label:Init(label.Owner) end
    end
    for master in pairs(bars.m_MagicKeyInfo) do
        local parameter = QEND.EventParameter.Get()
        parameter.objParameter = actors:GetActorByServerID(master)
        CoreEntry.gEventMgr:TriggerEvent(QEND.GameEvent.GE_MAGICKEY_INFO_CREATE, parameter)
    end
end

local onOff = {{true, "UI.Setting.On"}, {false, "UI.Setting.Off"}}

-- A choice is its value and its text.
Settings.language = {
    choices = {{"Chinese", "中文"}, {"English", "English"}},
    Get = function() return MyLoc.CurrentLanguage end,
    Set = function(language)
        MyLoc.CurrentLanguage = language
        TranslateNames()
        TranslateNamesOnMap()
        local root = QEND.MainPanelMgr.Instance.uUIRootObj
        Localize(root)
        -- A script that has set texts itself has to write them again.
        for _, part in ipairs(root:GetComponentsInChildren(QEND.LuaBehaviour, true)) do
            local script = part:GetEnvTable()
            if script and script.OnLanguage then
                local ok, failure = pcall(script.OnLanguage)
                if not ok then print(part:GetPath() .. " keeps its language: " .. tostring(failure)) end
            end
        end
    end,
}

-- Returns the setting for a sound that can be switched off: a field of CoreEntry, which is stored as a preference. The
-- program itself reads "B_AUDIO" at its start; "Sound" is read below.
local function SoundSetting(field, preference)
    return {
        choices = onOff,
        Get = function() return CoreEntry[field] end,
        Set = function(on)
            CoreEntry[field] = on
            Preferences.SetInt(preference, on and 1 or 0)
        end,
    }
end
Settings.music = SoundSetting("bMusicToggle", "B_AUDIO")
Settings.sound = SoundSetting("cfg_bEaxToggle", "Sound")

-- The third text says what a choice is meant for. Until the player chooses, the program chooses by his device.
Settings.picture = {
    choices = {{EnumPic.LOW, "UI.Setting.Low", "UI.Setting.LowIsFor"}, {EnumPic.MID, "UI.Setting.Middle", "UI.Setting.MiddleIsFor"},
               {EnumPic.HEIGHT, "UI.Setting.High", "UI.Setting.HighIsFor"}},
    Get = function() return QEND.SettingManager.Instance.PicSetting end,
    Set = function(level) QEND.SettingManager.Instance.PicSetting = level end,
}

-- Returns a setting of the automatic fight, which the program stores for each role.
local function AutoFightSetting(field, choices)
    return {
        choices = choices,
        Get = function() return CoreEntry.gAutoAIMgr.Config[field] end,
        Set = function(value) CoreEntry.gAutoAIMgr.Config[field] = value end,
    }
end
Settings.healBelow = AutoFightSetting("KeepLifePercent", {{0.25, "25%"}, {0.5, "50%"}, {0.75, "75%"}})
Settings.autoRevive = AutoFightSetting("Relive", onOff)
Settings.buyPotions = AutoFightSetting("BuyPotion", onOff)

-- Whether the player goes on with the next quest by himself. This is also stored for each role.
Settings.autoNextQuest = {
    choices = onOff,
    Get = function() return QEND.RoleUtility.GetBool("QUESTS_GO_ON", false) end,
    Set = function(on) QEND.RoleUtility.SetBool("QUESTS_GO_ON", on) end,
}

-- The program begins with the fine materials at each start, so the lowest setting has to be set again.
if Settings.picture.Get() == EnumPic.LOW then Settings.picture.Set(EnumPic.LOW) end

-- Whether the player fights other players. The server decides, and its answer comes by GE_PLAYER_PK_MODE.
local peace, fight = 0, 1  -- attacks no players, or all but his team
Settings.fightMode = {
    fight = fight,
    choices = {{peace, "UI.Fight.Peace"}, {fight, "UI.Fight.All"}},
    Get = function() return QEND.PlayerData.Instance.CurPKMode end,
    Set = function(mode) QEND.PlayerData.Instance:SendSetPKRuleRequest(mode) end,
}

CoreEntry.cfg_bEaxToggle = Preferences.GetInt("Sound", 1) == 1

-- The picture setting that old phones can afford, from 1 to 3, or 0 for unknown phones. The program calls
-- `MatchDeviceQuality` for the phone's model (kind 1) and for its graphics card (kind 2): first with the exact name,
-- then with that of its family.
local deviceQuality = {{}, {Adreno3XX = 1, Adreno4XX = 2, Mali4XX = 1, Mali7XX = 2}}
function MatchDeviceQuality(kind, name) return deviceQuality[kind][name] or 0 end
QEND.SetSystemScreenMgr.Instance:SetScreenByConfig()

TranslateNames()

return Settings
