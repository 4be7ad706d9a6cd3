-- Behind the loading screen lies the place that the player goes to: the template "Scene/Loading/" with the name of the map's
-- scene. A map without one shows the village. It is read while the screen already stands.
local QEND = Native.QEND

local function Show(name, otherwise)
    local path, loader = "Scene/Loading/" .. name, QEND.CoreEntry.gResLoader
    loader:LoadPrefabFromPoolAsync(path, function(picture)
        if not IsAlive(self) then return end  -- the map stands already
        if picture then
            loader:ClonePre(path)
            Native.engine.Tweens.Alpha(Curtain, 0, 0.3)
        elseif otherwise then
            Show(otherwise)
        end
    end)
end

function Awake()
    local map = t_map[QEND.MapMgr.Instance.EnterMapId]
    Show(map and map.res or "village", "village")
end
