// Functions for effects and for things that break, which several parts of a skill use.
#pragma once

#include "config/ConfigTables.h"
#include "engine/object/SceneObject.h"

namespace QEND {

class ActorObj;
class EfxAttachActionPool;

struct SkillEfx {
    // Puts the parts of an effect that belong on the caster's body there, and makes its ghost images copy that body.
    static void AttachPartsToBody(engine::SceneObject& effect, const ActorObj& caster);
    // Shows the effect that a blow leaves behind ("remain" in the skill's action row). Returns null if there is none.
    static EfxAttachActionPool* ShowAftermathEffect(const ConfigRow& action, const ActorObj* caster,
                                                    engine::Transform& at);
    // Sets the effect's scale in width and depth; in height it becomes 1. Also scales its particles, which don't follow
    // the object's size.
    static void SetHorizontalScale(engine::SceneObject& effect, float scale);
    // Creates a copy of a template at this place, turned like the caster. It belongs to no pool. Returns null if the
    // template can't be loaded.
    static engine::SceneObject* CreateFacingLikeCaster(const std::string& path, const ActorObj& caster,
                                                       const engine::Vec3& position);
    // Returns the path of the same warning in the colour for skills that don't hurt the player.
    static std::string FriendlyWarningPath(const std::string& warning);
    // Breaks the objects for which `isHit` returns true, if the caster is the main player. The higher `skillWeight` is,
    // the farther the pieces fly.
    static void BreakObjectsIfMainPlayer(ActorObj& caster, int32_t skillWeight,
                                         const std::function<bool(engine::Transform& thing)>& isHit);
};

}  // namespace QEND
