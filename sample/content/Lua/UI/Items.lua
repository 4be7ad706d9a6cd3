-- Shows items in panels: slots, links in a text, and descriptions.
local Weapons = require "Lua/Model/Weapons"
local Widgets = require "Lua/UI/Widgets"
local engine, QEND = Native.engine, Native.QEND
local MyLoc = QEND.MyLoc

local Items = {}

-- Stands for an item that the tables lack, as a newer server may have it.
local unknownItem = {name = "?", quality = 0, icon = "ItemIco:Default", dmeshid = "ItemIco:Default", main = 4}

function Items.Row(id) return t_item[id] or t_equip[id] or unknownItem end

local function IconName(row) return row.dmeshid:match("[^#]*") end

-- Returns the picture of an item, for `Widgets.SetPicture`.
function Items.Picture(id) return IconName(Items.Row(id)) end

local function QualityColour(row) return QEND.ConfigManager.Instance.BagItem:GetQualityColor(row.quality) end

-- Shows an item in a copy of the template Bag/Slot. Without an id the slot is empty. `ownerJob` is the profession of its
-- owner, if that is another player.
function Items.Show(slot, id, count, ownerJob)
    local row = id and Items.Row(id)
    for _, part in ipairs {"Icon", "Quality", "Count"} do
        Widgets.Part(slot, part):SetActive(row ~= nil)
    end
    Widgets.Part(slot, "Chosen"):SetActive(false)
    if not row then return end
    Widgets.SetPicture(slot, ownerJob and Weapons.Picture(id, ownerJob) or IconName(row), "Icon")
    Widgets.Part(slot, "Quality"):GetComponent(engine.Image).color = Widgets.Colour(QualityColour(row))
    Widgets.SetText(slot, count and count > 1 and tostring(count) or "", "Count")
end

-- Returns the reward for the player's level: some rewards grow with him. Without a reward returns an empty table.
function Items.RewardForLevel(reward)
    reward = reward or {}
    for _, grown in ipairs(reward.grown or {}) do
        if QEND.PlayerData.Instance.BaseAttr.Level >= grown.level then reward = grown end
    end
    return reward
end

-- Returns a reward as text, without experience for players on the highest level. With `isRich` the item is a link for a
-- RichText.
function Items.RewardText(reward, isRich)
    local parts = {}
    if (reward.gold or 0) > 0 then table.insert(parts, MyLoc.Format("UI.Reward.Gold", reward.gold)) end
    if (reward.experience or 0) > 0 and t_lvup[QEND.PlayerData.Instance.BaseAttr.Level + 1] then
        table.insert(parts, MyLoc.Format("UI.Reward.Experience", reward.experience))
    end
    if reward.item then
        local name = isRich and Items.Link(reward.item) or Items.Row(reward.item).name
        table.insert(parts, (reward.items or 1) > 1 and name .. " x" .. reward.items or name)
    end
    return table.concat(parts, "  ")
end

-- Tells the player that he has just got this reward.
function Items.ShowReward(reward) Common.ShowTips(MyLoc.Format("UI.Reward.All", Items.RewardText(Items.RewardForLevel(reward)))) end

-- Does the same for a row that the server has named, or nothing if the tables lack that row.
function Items.ShowRewardOf(row)
    if row then Items.ShowReward(row.reward) end
end

-- Returns an item as text for a RichText: its picture, and its name as a link that opens its tip, or leads to `link`.
-- `ownerJob` is the profession of its owner, if that is another player.
function Items.Link(id, link, ownerJob)
    local row = Items.Row(id)
    return ("<quad name=%s /><href param=%s><color=#%s>%s</color></href>"):format(
        ownerJob and Weapons.Picture(id, ownerJob) or IconName(row), link or "item:" .. id, QualityColour(row), row.name)
end

-- Returns a text for each attribute in `gains`.
function Items.GainTexts(gains)
    local texts = {}
    for _, gain in ipairs(gains) do
        table.insert(texts, ("%s +%d"):format(MyLoc.Get("UI.Attribute." .. gain[1]), gain[2]))
    end
    return texts
end

-- Returns whether the server is still sorting the player's bag, and tells him so: until then the client doesn't know
-- what lies where.
function Items.WarnIfBagSorting()
    local isSorting = QEND.PlayerData.Instance.BagData:IsPacking(0)
    if isSorting then Common.ShowTips(MyLoc.Get("UI.Bag.Sorting")) end
    return isSorting
end

-- Returns texts for what an item gives while it is worn.
function Items.GainTextsOf(id) return Items.GainTexts(Items.Row(id).gains or {}) end

-- Returns a line for the tip with the level that the item needs, or nil when the player has reached it.
function Items.NeededLevelText(id)
    local level = Items.Row(id).level or 1
    return level > QEND.PlayerData.Instance.BaseAttr.Level and ("<color=#FF7A66>%s</color>"):format(MyLoc.Format("UI.Bag.Needs", level)) or nil
end

-- Returns the description of an item: its kind, and what it does for a player who wears or uses it.
function Items.Describe(id)
    local row, kind = Items.Row(id), nil
    for _, growth in pairs(t_growth) do kind = growth.item == id and "Grows" or kind end
    local lines = row.ride and {} or {MyLoc.Get("UI.Bag.Kind." .. (kind or row.main))}
    local gains = {}
    -- No line ends inside one of them.
    for _, gain in ipairs(Items.GainTextsOf(id)) do table.insert(gains, (gain:gsub(" ", "\u{A0}"))) end
    if #gains > 0 then table.insert(lines, ("<color=#8FE388>%s</color>"):format(table.concat(gains, "  "))) end
    if row.main == 2 and row.use_param_1 > 0 then
        table.insert(lines, ("<color=#8FE388>%s</color>"):format(MyLoc.Format("UI.Bag.Heals", row.use_param_1)))
    end
    if row.ride then
        table.insert(lines, ("<color=#8FE388>%s</color>"):format(MyLoc.Format("UI.Bag.Rides", t_horseskn[row.ride].name, row.rideLasts // 60)))
    end
    if (row.cd or 0) > 0 then table.insert(lines, MyLoc.Format("UI.Bag.Wait", row.cd // 1000)) end
    table.insert(lines, Items.NeededLevelText(id))
    return table.concat(lines, "\n")
end

return Items
