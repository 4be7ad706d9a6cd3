-- The skills that the player can learn for gold. A better form of a skill takes its place on the button.
local OnEvent = require "Lua/OnEvent"
local Shop = require "Lua/Model/Shop"
local QEND = Native.QEND
local GameEvent, MyLoc = QEND.GameEvent, QEND.MyLoc

local Skills = {}

function Skills.Row(id) return t_skill[id] or t_passiveskill[id] end

-- Returns the level at which each of his buttons opens: the limits in `t_skilllimit` from the fifth on.
local function ButtonLevels(job)
    local levels, limit = {}, t_skilllimit[job]
    for level in (limit and limit.limit_levels or ""):gmatch("%d+") do table.insert(levels, tonumber(level)) end
    return {table.unpack(levels, 5)}
end

-- Returns the skills that the player has learned or can learn now, in the order of his buttons: {id = the skill, next =
-- the row of t_learn that he can learn next, or nil, level = the level that he needs for its button}.
function Skills.List()
    local player = QEND.PlayerData.Instance
    local list, offers, levels = {}, t_learn[player.Job] or {}, ButtonLevels(player.Job)
    for index, id in ipairs(player.SkillData:GetSkillList()) do
        local entry = {id = id, level = levels[index]}
        for _, offer in ipairs(offers) do
            if offer.raises == id then entry.next = offer end
        end
        if Skills.Row(id) then table.insert(list, entry) end
    end
    for _, offer in ipairs(offers) do
        if not offer.raises then
            local known = player.SkillData:GetSkill(t_passiveskill[offer.id].group_id) == offer.id
            table.insert(list, {id = offer.id, next = not known and offer or nil})
        end
    end
    return list
end

-- Returns whether the player has enough gold for any of them.
function Skills.CanLearnAny()
    local player = QEND.PlayerData.Instance
    for _, entry in ipairs(Skills.List()) do
        local isOpen = player.BaseAttr.Level >= (entry.level or 1)
        if isOpen and entry.next and entry.next.price <= Shop.PlayerGold() then return true end
    end
    return false
end

function Skills.Learn(offer)
    if not offer then return end
    local skills = QEND.PlayerData.Instance.SkillData
    if offer.raises then skills:SendLevelUpRequest(offer.raises) else skills:SendLearnRequest(offer.id) end
end

local function ShowResult(result, id)
    if result ~= 0 then return Common.ShowTips(MyLoc.Get("UI.Skill.Refused." .. result)) end
    local row = Skills.Row(id)  -- a server may have skills that no table describes
    if row then Common.ShowTips(MyLoc.Format("UI.Skill.Learned", row.name)) end
end

OnEvent(GameEvent.GE_SKILL_LEARN, function(_, answer) ShowResult(answer.intParameter, answer.intParameter1) end)
OnEvent(GameEvent.GE_SKILL_LEVEL_UP, function(_, answer)
    local result, id = answer.intParameter, answer.intParameter2
    if result == 0 then QEND.CoreEntry.gEventMgr:TriggerEvent(GameEvent.GE_SKILL_UPGRADE, QEND.EventParameter.Get(id)) end
    ShowResult(result, id)
end)

return Skills
