-- A crate that attacks break. The game only looks at the player's own skills. This script looks at those of other
-- players, so that all who are there see the crate break.
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local core = QEND.CoreEntry
local hitDelay = 0.4  -- seconds until a hit lands, about

-- A shot hits only its target, and no crate beside the archer. A leap has one target, too, but its caster lands among
-- the crates.
local function IsShot(skill)
    local singleTargetRange, movingEffect = 1, 3
    local effect = t_effect[skill.effect_1]
    return effect and effect.range == singleTargetRange and skill.e_type_2 ~= movingEffect
end

local function OnCast(_, parameter)
    local cast = parameter.msgParameter
    local caster, skill = core.gActorMgr:GetPlayerActorByServerID(cast.CasterID), t_skill[cast.SkillID]
    if not caster or not skill or IsShot(skill) or caster == core.gActorMgr.MainPlayer then return end
    Widgets.After(self.gameObject, hitDelay, function()
        if not IsAlive(caster) then return end
        local isHit = core.gSkillMgr:IsSkillDamageRange(skill.effect_1, caster.transform, self.transform, 0.5)
        if isHit then self.gameObject:GetComponent(QEND.Broked):DoBroked(caster.gameObject, 3) end
    end)
end

OnEnable, OnDisable = Widgets.ListenFunctions {[QEND.GameEvent.GE_SC_OTHER_CASTSKILL_BEGIN] = OnCast}
