-- A story that happens where the boss of the map stands, or has fallen.
function Awake()
    local boss = Native.QEND.CoreEntry.gActorMgr:GetBoss()
    if boss then self.transform.position = boss.transform.position end
end
