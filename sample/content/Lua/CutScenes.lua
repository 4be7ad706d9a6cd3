-- A scripted scene is about its own people and the player: while it plays, all other players are hidden with what is
-- theirs, and so are his pets and his lantern. For everybody else he stands where he stood, and there he is afterwards,
-- however it ended: otherwise friends who have watched the same scene would stand inside each other.
local OnEvent = require "Lua/OnEvent"
local QEND = Native.QEND
local core, maps, GameEvent = QEND.CoreEntry, QEND.MapMgr.Instance, QEND.GameEvent

local areOthersShown = true

local function ShowPets(player)
    for _, pet in ipairs(core.gActorMgr:GetAllPetActors()) do
        if pet.m_MasterServerID == player.ServerID then pet:OnStealthState(not areOthersShown, true) end
    end
end

local function ShowOthers(player, areShown)
    core.bModelShow, areOthersShown = areShown, areShown
    if not IsAlive(player) then return end
    if areShown then player:ShowMagic() else player:HideMagic() end
    ShowPets(player)
end

-- A pet whose body has loaded only now gets its health bar before it appears, so it is hidden in the next frame.
OnEvent(GameEvent.GE_HPBAR_CREATE, function()
    if areOthersShown then return end
    core.netMgr:AddToMainThreadFun(function()
        local player = core.gActorMgr.MainPlayer
        if not areOthersShown and IsAlive(player) then ShowPets(player) end
    end)
end)

local positionBefore, mapBefore  -- the player's place and map before the scene
OnEvent(GameEvent.GE_CC_StoryStart, function()
    local player = core.gActorMgr.MainPlayer
    ShowOthers(player, false)
    positionBefore, mapBefore = IsAlive(player) and player.transform.position, maps.EnterMapId
    if not positionBefore then return end
    -- The scene may put him elsewhere at once and tell the server so. After that the server hears where he really is.
    local serverPosition, facing = QEND.ServerPositionConverter.ConvertToServerPosition(positionBefore), math.rad(player.transform.eulerAngles.y)
    core.netMgr:AddToMainThreadFun(function()
        QEND.NetLogicGame.Instance:SendReqMoveStop(serverPosition.x // 1, serverPosition.y // 1, facing * 1000 // 1)
    end)
end)
OnEvent(GameEvent.GE_CC_StoryEnd, function()
    local player = core.gActorMgr.MainPlayer
    ShowOthers(player, true)
    if not positionBefore or not IsAlive(player) or player:IsDeath() or mapBefore ~= maps.EnterMapId then return end
    local position = player.transform.position
    if math.abs(position.x - positionBefore.x) + math.abs(position.z - positionBefore.z) < 0.1 then return end
    player:SetPosition(positionBefore.x, positionBefore.z)
    player.gameObject:GetComponent(QEND.MoveController):Stop()  -- tells the server this place, and where he looks
end)
