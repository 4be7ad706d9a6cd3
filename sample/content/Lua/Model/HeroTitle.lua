-- The title above the player's name: VIPs have one. The game reads `IDWear`, the id of a row of t_title, or 0.
local OnEvent = require "Lua/OnEvent"
local QEND = Native.QEND
local HeroTitle = {IDWear = 0}

local vipTitle = 90

OnEvent(QEND.GameEvent.GE_PLAYER_VIP, function()
    HeroTitle.IDWear = QEND.PlayerData.Instance.BaseAttr.VIPLevel > 0 and vipTitle or 0
    local player = QEND.CoreEntry.gActorMgr.MainPlayer
    if IsAlive(player) then player:ChangeHeroTitle(HeroTitle.IDWear) end
end)

-- No event tells that the next role is no VIP.
function HeroTitle.Reset() HeroTitle.IDWear = 0 end

return HeroTitle
