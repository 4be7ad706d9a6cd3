-- Tells the game server how to reach the player by push messages, and the ad platform when one of its advertisements
-- has led to this installation. Neither happens without the settings for it (Data/ClientSetting.txt).
local OnEvent = require "Lua/OnEvent"
local QEND = Native.QEND
local GameEvent = QEND.GameEvent

QEND.GuangDianTongCall():WWWRequestAtFirst()

local isTokenSent = false  -- whether the server has got the token since the last login
OnEvent(GameEvent.GE_BEGIN_LOADSCENE_LOGIN, function() isTokenSent = false end)
OnEvent(GameEvent.GE_AFTER_LOADSCENE, function()
    if isTokenSent then return end
    isTokenSent = true
    local succeeded, failure = pcall(QEND.xgPush.PushDeviceTokenInfo)
    if not succeeded then print("This phone has no push service: " .. tostring(failure)) end
end)
