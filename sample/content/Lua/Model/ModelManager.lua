-- The scripts that keep the server's answers for all panels. The game calls `RegisterNetMsg` with each new connection,
-- `InitPlayerData` when a role has begun to play, and `Reset` when it ends.
local models = {
    require "Lua/Model/Activities",
    require "Lua/Model/Arena",
    require "Lua/Model/Chat",
    require "Lua/Model/Crowns",
    require "Lua/Model/Day",
    require "Lua/Model/Dungeons",
    require "Lua/Model/Forge",
    require "Lua/Model/HeroTitle",
    require "Lua/Model/Jingles",
    require "Lua/Model/News",
    require "Lua/Model/People",
    require "Lua/Model/Quests",
    require "Lua/Model/Shop",
    require "Lua/Model/Skills",
}

local function MakeCaller(functionName)
    return function()
        for _, model in ipairs(models) do
            if model[functionName] then model[functionName]() end
        end
    end
end

ModelManager = {
    RegisterNetMsg = MakeCaller "RegisterNetMsg",
    InitPlayerData = MakeCaller "InitPlayerData",
    Reset = MakeCaller "Reset",
    HeroTitleModel = require "Lua/Model/HeroTitle",
    ShopModel = require "Lua/Model/Shop",
}
