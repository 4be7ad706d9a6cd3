-- Follows the pictures that the game downloads while it runs, one group after the other, and logs their progress.
local Hear = require "Lua/Hear"
local QEND = Native.QEND
local GameEvent = QEND.GameEvent

-- `share` of the current group that is here, from 0 to 1; `heard` is called when it changes
local Pictures = {share = 1, heard = nil}

-- The first group begins before the scripts run.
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

-- Calls `show` with the picture as soon as it is loaded, or with nil if it can't be loaded.
function Pictures.Load(behaviour, path, show)
    local bundles = Native.Bundle.AssetBundleLoadManager.Instance
    behaviour:StartTask(bundles:LoadAsync(path, Native.engine.Texture, false, function(_, picture) show(picture) end))
end

return Pictures
