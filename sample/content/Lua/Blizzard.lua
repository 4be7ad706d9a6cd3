-- The way to the throne leads into a blizzard: the air thickens with each step.
local QEND = Native.QEND
local startZ, endZ = 30, 52  -- z of the way where it begins and ends
local fog = self.gameObject:GetComponent(QEND.RenderManager)
local clear = {near = fog.near, far = fog.far, top = fog.top}
local thick = {near = 5, far = 30, top = 9}
local share = 0

function Update()
    local player = QEND.CoreEntry.gActorMgr.MainPlayer
    if not player then return end
    local newShare = math.max(0, math.min((player.transform.position.z - startZ) / (endZ - startZ), 1))
    if newShare == share then return end
    share = newShare
    for name, value in pairs(clear) do fog[name] = value + (thick[name] - value) * share end
end
