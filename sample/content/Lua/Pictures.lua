-- Follows the pictures that the game downloads while it runs, one group after the other, and logs their progress.
local OnEvent = require "Lua/OnEvent"
local QEND = Native.QEND
local GameEvent = QEND.GameEvent

-- `loadedShare` of the current group that is here, from 0 to 1; `onChange` is called when it changes
local Pictures = {loadedShare = 1, onChange = nil}

-- The first group begins before the scripts run.
local updater = Native.Bundle.AssetUpdateMgr.Instance
local totalCount = updater:GetTotalDownloadNum()
if totalCount > 0 then Pictures.loadedShare = updater:GetCurrentDownloadNum() / totalCount end

local function SetLoadedShare(share, logText)
    Pictures.loadedShare = share
    print("Pictures: " .. logText)
    if Pictures.onChange then Pictures.onChange() end
end

OnEvent(GameEvent.GE_Bundle_Group_BeginDowload, function(_, group)
    SetLoadedShare(0, "group " .. group.intParameter .. " begins")
end)
OnEvent(GameEvent.GE_Bundle_Group_Download_Progress, function(_, progress)
    SetLoadedShare(progress.floatParameter, math.floor(progress.floatParameter * 100) .. " %")
end)
OnEvent(GameEvent.GE_Bundle_Group_Downloaded, function(_, group)
    SetLoadedShare(1, group.stringParameter)
end)

-- Calls `onLoaded` with the picture as soon as it is loaded, or with nil if it can't be loaded.
function Pictures.Load(behaviour, path, onLoaded)
    local bundles = Native.Bundle.AssetBundleLoadManager.Instance
    behaviour:StartTask(bundles:LoadAsync(path, Native.engine.Texture, false, function(_, picture) onLoaded(picture) end))
end

return Pictures
