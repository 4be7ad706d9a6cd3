-- A scripted scene is about its own people and the player: while it plays, all other players are hidden with what is
-- theirs, and so are his pets and his lantern. For everybody else he stands where he stood, and there he is afterwards,
-- however it ended: otherwise friends who have watched the same scene would stand inside each other.
local OnEvent = require "Lua/OnEvent"
local QEND = Native.QEND
local core, maps, GameEvent = QEND.CoreEntry, QEND.MapMgr.Instance, QEND.GameEvent

local function ShowOthers(player, shown)
    core.bModelShow = shown
    if not IsAlive(player) then return end
    if shown then player:ShowMagic() else player:HideMagic() end
    for _, pet in ipairs(core.gActorMgr:GetAllPetActors()) do
        if pet.m_MasterServerID == player.ServerID then pet:OnStealthState(not shown, true) end
    end
end

local place, map  -- the player's place and map before the scene
OnEvent(GameEvent.GE_CC_StoryStart, function()
    local player = core.gActorMgr.MainPlayer
    ShowOthers(player, false)
    place, map = IsAlive(player) and player.transform.position, maps.EnterMapId
    if not place then return end
    -- The scene may put him elsewhere at once and tell the server so. After that the server hears where he really is.
    local at, facing = QEND.ServerPositionConverter.ConvertToServerPosition(place), math.rad(player.transform.eulerAngles.y)
    core.netMgr:AddToMainThreadFun(function()
        QEND.NetLogicGame.Instance:SendReqMoveStop(at.x // 1, at.y // 1, facing * 1000 // 1)
    end)
end)
OnEvent(GameEvent.GE_CC_StoryEnd, function()
    local player = core.gActorMgr.MainPlayer
    ShowOthers(player, true)
    if not place or not IsAlive(player) or player:IsDeath() or map ~= maps.EnterMapId then return end
    local at = player.transform.position
    if math.abs(at.x - place.x) + math.abs(at.z - place.z) < 0.1 then return end
    player:SetPosition(place.x, place.z)
    player.gameObject:GetComponent(QEND.MoveController):Stop()  -- tells the server this place, and where he looks
end)
