-- The first script of the game. The program calls `InitGame` until it returns true, and shows the progress that
-- `GetInitProgress` returns, from 0 to 1.

require "Lua/Config/Tables"

-- Each call of `InitGame` loads one of these, in this order.
local modules = {
    "Lua/Travel",
    "Lua/Pictures",
    "Lua/Model/ModelManager",
    "Lua/UI/MainPanelUI",
    "Lua/Settings",
    "Lua/Stealth",
    "Lua/Camps",
    "Lua/Toadstools",
    "Lua/Films",
    "Lua/UI/Common",
    "Lua/UI/Shades",
    "Lua/Phone",
}
local loaded = 0

-- Makes an object from a template, which stays when another map is loaded.
local function Keep(template) Native.QEND.CoreEntry.gResLoader:ClonePre(template):SurviveSceneLoads() end

function InitGame()
    if loaded < #modules then
        require(modules[loaded + 1])
        loaded = loaded + 1
        print(("InitGame: %s, %d of %d"):format(modules[loaded], loaded, #modules))
        if loaded == #modules then
            Keep("Scene/Cloaks")
            if Native.QEND.Tour.Instance.wanted then Keep("UI/Prefabs/Tour/Tour") end
        end
    end
    return loaded == #modules
end

function GetInitProgress()
    return loaded / #modules
end
