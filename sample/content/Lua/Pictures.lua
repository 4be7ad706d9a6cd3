-- Pictures that come from the web while the game runs, a group after the other. Tells in the log how far they are.
local Hear = require "Lua/Hear"
local QEND = Native.QEND
local GameEvent = QEND.GameEvent

local Pictures = {share = 1, heard = nil}  -- how much of the current group is here; whoever shows it hears of changes

-- The first group begins before the scripts do.
local updater = Native.Bundle.AssetUpdateMgr.Instance
local all = updater:GetTotalDownloadNum()
if all > 0 then Pictures.share = updater:GetCurrentDownloadNum() / all end

local function Note(share, text)
    Pictures.share = share
    print("Pictures: " .. text)
    if Pictures.heard then Pictures.heard() end
end

Hear(GameEvent.GE_Bundle_Group_BeginDowload, function(_, group)
    Note(0, "group " .. group.intParameter .. " begins")
end)
Hear(GameEvent.GE_Bundle_Group_Download_Progress, function(_, progress)
    Note(progress.floatParameter, math.floor(progress.floatParameter * 100) .. " %")
end)
Hear(GameEvent.GE_Bundle_Group_Downloaded, function(_, group)
    Note(1, group.stringParameter)
end)

-- Gives the picture to `show` as soon as it is here, or nil when it cannot be had.
function Pictures.Load(behaviour, path, show)
    local bundles = Native.Bundle.AssetBundleLoadManager.Instance
    behaviour:StartTask(bundles:LoadAsync(path, Native.engine.Texture, false, function(_, picture) show(picture) end))
end

return Pictures
