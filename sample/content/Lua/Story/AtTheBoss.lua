-- A story that happens where the boss of the map stands, or has fallen.
function Awake()
    local boss = Native.QEND.CoreEntry.gActorMgr:GetBoss()
    if not boss then return end
    self.transform.position = boss.transform.position
    self.transform:Find("Fall").rotation = boss.transform.rotation
end
