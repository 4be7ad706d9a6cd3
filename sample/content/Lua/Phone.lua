-- What the game asks of the phone that it runs on. The game server learns how to reach the player when he is away, and the ad
-- platform that an advertisement of its has led to this installation. Neither happens without the settings for it
-- (Data/ClientSetting.txt).
local Hear = require "Lua/Hear"
local QEND = Native.QEND
local GameEvent = QEND.GameEvent

QEND.GuangDianTongCall():WWWRequestAtFirst()

local told = false  -- the server, since the last login
Hear(GameEvent.GE_BEGIN_LOADSCENE_LOGIN, function() told = false end)
Hear(GameEvent.GE_AFTER_LOADSCENE, function()
    if told then return end
    told = true
    local ok, failure = pcall(QEND.xgPush.PushDeviceTokenInfo)
    if not ok then print("This phone has no push service: " .. tostring(failure)) end
end)
