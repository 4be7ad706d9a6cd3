-- The first script of the game. The program calls InitGame until it answers true, and shows how far GetInitProgress says
-- that things have come.

require "Lua/Config/Tables"

-- Loaded one a call, in this order.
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

-- What lives from scene to scene.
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
