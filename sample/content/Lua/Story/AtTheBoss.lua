-- A story that happens where the boss of the map stands, or falls. "Fall" is turned as he is.
local boss

function Awake()
    boss = Native.QEND.CoreEntry.gActorMgr:GetBoss()
    Update()
end

-- His last blow may still have turned him.
function Update()
    if not IsAlive(boss) or not boss.gameObject.activeInHierarchy then return end
    self.transform.position = boss.transform.position
    self.transform:Find("Fall").rotation = boss.transform.rotation
end
