-- A boss comes in: the game holds its breath while the camera goes around him, and then it looks at him from behind the
-- player for as long as the two are near each other. When the boss has gone, the player has his own camera again.
local QEND = Native.QEND
local core, cameras = QEND.CoreEntry, QEND.CameraBossProcedure

local near, far = 20, 32  -- from the boss
local met                 -- the boss whom the player has seen come in
local looks = false       -- the camera looks at him

function Update()
    local player, boss = core.gActorMgr.MainPlayer, core.gActorMgr:GetBoss()
    if not boss or not player or boss:IsDeath() then
        met, looks = nil, false
        return
    end
    local at, his = player.transform.position, boss.transform.position
    local distance = math.sqrt((at.x - his.x) ^ 2 + (at.z - his.z) ^ 2)
    if looks and distance > far then
        looks = false
        cameras.ChangeToCameraFllowProcedure()
    elseif not looks and distance < near and not player:IsDeath() then
        looks = true
        if met == boss then
            self:GetComponent(cameras):ChangeToCameraCircleProcedureEx()
            return
        end
        met = boss
        core.gGameMgr:StartTask(core.gGameMgr:OnBossEnter(boss.ConfigID))
        cameras.ChangeToCameraCircleProcedure()
    end
end
