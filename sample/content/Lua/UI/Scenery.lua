-- Shows the place to which the player goes behind the loading screen (Lua/Travel). Until it is loaded, a curtain hides
-- it.
local Travel = require "Lua/Travel"
local loader = Native.QEND.CoreEntry.gResLoader

local isWaiting = false
local function Show(path, fallback)
    loader:LoadPrefabFromPoolAsync(path, function(picture)
        if not IsAlive(self) then return end  -- the map is loaded already
        if picture then
            loader:ClonePre(path)
            Native.engine.Tweens.Alpha(Curtain, 0, isWaiting and 0.3 or 0)
        elseif fallback then
            Show(fallback)
        end
    end)
end

function Awake()
    Show(Travel.LoadingScene(), "Scene/Loading/village")
    isWaiting = true
end
