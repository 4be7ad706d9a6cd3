-- For panels that show one thing that the player trains: returns its row of Lua/Model/Growth by name, with functions
-- for the price of the next step in gold and for its progress.
local Growth = require "Lua/Model/Growth"
local Shop = require "Lua/Model/Shop"
local QEND = Native.QEND

return function(name)
    -- If this world doesn't offer it, or no step of it, it counts as fully trained.
    local most, grower = (t_growth[name] or {}).most, {row = {name = name, stepsDone = function() return 1 end}}
    for _, row in ipairs(Growth.rows) do
        if row.name == name then grower.row = row end
    end

    function grower.Price() return t_growth[name] and Growth.Price(grower.row) or 0 end
    function grower.Progress() return most and grower.row.stepsDone() / most or 1 end
    function grower.IsDone() return not most or grower.row.stepsDone() >= most end

    -- Returns whether the player can pay for the next step, and tells him when he can't.
    function grower.CanPayOrWarn()
        if Shop.PlayerGold() >= grower.Price() then return true end
        Common.ShowTips(QEND.MyLoc.Get("UI.Growth.Refused"))
        return false
    end
    return grower
end
