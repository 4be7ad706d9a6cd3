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
    "Lua/CutScenes",
    "Lua/UI/Common",
    "Lua/UI/Shades",
    "Lua/Phone",
}
local loadedCount = 0

-- Makes an object from a template, which stays when another map is loaded.
local function CreatePermanent(template) Native.QEND.CoreEntry.gResLoader:ClonePre(template):SurviveSceneLoads() end

function InitGame()
    if loadedCount < #modules then
        require(modules[loadedCount + 1])
        loadedCount = loadedCount + 1
        print(("InitGame: %s, %d of %d"):format(modules[loadedCount], loadedCount, #modules))
        if loadedCount == #modules then
            CreatePermanent("Scene/Cloaks")
            if Native.QEND.Tour.Instance.wanted then CreatePermanent("UI/Prefabs/Tour/Tour") end
        end
    end
    return loadedCount == #modules
end

function GetInitProgress()
    return loadedCount / #modules
end
