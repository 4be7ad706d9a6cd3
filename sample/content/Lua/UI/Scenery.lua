-- Behind the loading screen lies the place that the player goes to: the template "Scene/Loading/" with the name of the map's
-- scene. A map without one shows the village.
local QEND = Native.QEND

function Awake()
    local map, loader = t_map[QEND.MapMgr.Instance.EnterMapId], QEND.CoreEntry.gResLoader
    if not (map and loader:ClonePre("Scene/Loading/" .. map.res)) then loader:ClonePre("Scene/Loading/village") end
end
