-- A scripted scene at the place where the boss of the map stands or falls. Its part "Fall" is turned as the boss is.
local boss

function Awake()
    boss = Native.QEND.CoreEntry.gActorMgr:GetBoss()
    Update()
end

-- Follows the boss: his last attack may still turn him.
function Update()
    if not IsAlive(boss) or not boss.gameObject.activeInHierarchy then return end
    self.transform.position = boss.transform.position
    self.transform:Find("Fall").rotation = boss.transform.rotation
end
