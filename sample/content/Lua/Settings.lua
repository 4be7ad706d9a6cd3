-- What players may choose, with the ways to read and to change it. Each choice counts at once and is kept.
local QEND = Native.QEND
local CoreEntry, EnumPic, MyLoc = QEND.CoreEntry, QEND.EnumPic, QEND.MyLoc
local Preferences = Native.engine.Preferences
local TranslateNames = require "Lua/Config/Names"

local Settings = {}

-- Writes the texts that come from templates anew.
local function Localize(root)
    for _, text in ipairs(root:GetComponentsInChildren(QEND.uUILocalize, true)) do text:OnLocalize() end
end

-- Those who stand in the world already have their names over them.
local function Rename()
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
        local told = QEND.EventParameter.Get()
        told.objParameter = actors:GetActorByServerID(master)
        CoreEntry.gEventMgr:TriggerEvent(QEND.GameEvent.GE_MAGICKEY_INFO_CREATE, told)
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
        Rename()
        local root = QEND.MainPanelMgr.Instance.uUIRootObj
        Localize(root)
        -- Texts that scripts have set are theirs to renew.
        for _, part in ipairs(root:GetComponentsInChildren(QEND.LuaBehaviour, true)) do
            local script = part:GetEnvTable()
            if script and script.OnLanguage then
                local ok, failure = pcall(script.OnLanguage)
                if not ok then print(part:GetPath() .. " keeps its language: " .. tostring(failure)) end
            end
        end
    end,
}

-- The program itself reads "B_AUDIO" at its start; "Sound" is read below.
local function Switch(field, preference)
    return {
        choices = onOff,
        Get = function() return CoreEntry[field] end,
        Set = function(on)
            CoreEntry[field] = on
            Preferences.SetInt(preference, on and 1 or 0)
        end,
    }
end
Settings.music = Switch("bMusicToggle", "B_AUDIO")
Settings.sound = Switch("cfg_bEaxToggle", "Sound")

-- The third text says what a choice is meant for. Until the player chooses, the program does, by his device.
Settings.picture = {
    choices = {{EnumPic.LOW, "UI.Setting.Low", "UI.Setting.LowIsFor"}, {EnumPic.MID, "UI.Setting.Middle", "UI.Setting.MiddleIsFor"},
               {EnumPic.HEIGHT, "UI.Setting.High", "UI.Setting.HighIsFor"}},
    Get = function() return QEND.SettingManager.Instance.PicSetting end,
    Set = function(level) QEND.SettingManager.Instance.PicSetting = level end,
}

-- How the automatic fight behaves. It keeps this for each role.
local function Fight(field, choices)
    return {
        choices = choices,
        Get = function() return CoreEntry.gAutoAIMgr.Config[field] end,
        Set = function(value) CoreEntry.gAutoAIMgr.Config[field] = value end,
    }
end
Settings.drink = Fight("KeepLifePercent", {{0.25, "25%"}, {0.5, "50%"}, {0.75, "75%"}})
Settings.getUp = Fight("Relive", onOff)
Settings.potions = Fight("BuyPotion", onOff)

-- Whether he goes on with the next quest by himself. This is also kept for each role.
Settings.goOn = {
    choices = onOff,
    Get = function() return QEND.RoleUtility.GetBool("QUESTS_GO_ON", false) end,
    Set = function(on) QEND.RoleUtility.SetBool("QUESTS_GO_ON", on) end,
}

-- The program begins with the fine materials at each start.
if Settings.picture.Get() == EnumPic.LOW then Settings.picture.Set(EnumPic.LOW) end

-- Whether he fights other players. The server decides, and the answer comes by GE_PLAYER_PK_MODE.
local peace, fight = 0, 1  -- nobody, or all but his team
Settings.players = {
    fight = fight,
    choices = {{peace, "UI.Fight.Peace"}, {fight, "UI.Fight.All"}},
    Get = function() return QEND.PlayerData.Instance.CurPKMode end,
    Set = function(mode) QEND.PlayerData.Instance:SendSetPKRuleRequest(mode) end,
}

CoreEntry.cfg_bEaxToggle = Preferences.GetInt("Sound", 1) == 1

-- What old phones can afford, from 1 to 3; 0 is for those that nobody has tried. The program asks for the model (1) and
-- for the graphics card (2): first for the very one, then for its family.
local known = {{}, {Adreno3XX = 1, Adreno4XX = 2, Mali4XX = 1, Mali7XX = 2}}
function MatchDeviceQuality(kind, name) return known[kind][name] or 0 end
QEND.SetSystemScreenMgr.Instance:SetScreenByConfig()

TranslateNames()

return Settings
