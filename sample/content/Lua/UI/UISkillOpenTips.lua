-- Tells the player that he can cast a skill from now on.
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND

-- `index` is the number of the skill's button, from 0 on.
function ShowInfo(index)
    local groups = ConfigData.SkillConfig.SkillList[QEND.PlayerData.Instance.Job]
    local skill = t_skill[QEND.PlayerData.Instance.SkillData.Skills[groups[index + 1].group_id]]
    if not skill then return end
    Widgets.SetPicture(Icon, skill.icon)
    Widgets.SetText(Name, skill.name)
end
