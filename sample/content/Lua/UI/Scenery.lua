-- Behind the loading screen lies the place that the player goes to (Lua/Travel). If it isn't read yet, the screen
-- shows a curtain until it is.
local Travel = require "Lua/Travel"
local loader = Native.QEND.CoreEntry.gResLoader

local waits = false
local function Show(path, otherwise)
    loader:LoadPrefabFromPoolAsync(path, function(picture)
        if not IsAlive(self) then return end  -- the map stands already
        if picture then
            loader:ClonePre(path)
            Native.engine.Tweens.Alpha(Curtain, 0, waits and 0.3 or 0)
        elseif otherwise then
            Show(otherwise)
        end
    end)
end

function Awake()
    Show(Travel.Place(), "Scene/Loading/village")
    waits = true
end
